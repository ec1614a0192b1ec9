#include <gmock/gmock.h>

#include "engine/core/Log.hpp"
#include "engine/core/ResourceUsage.hpp"

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  engine::ResourceUsage::RaiseFileLimit();  // for the server's tests, which open more connections than it admits
  engine::SetAssertHandler([](const char* condition, const char* file, int line) {
    ADD_FAILURE_AT(file, line) << "assertion failed: " << condition;
  });
  return RUN_ALL_TESTS();
}
