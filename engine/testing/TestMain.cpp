#include <gmock/gmock.h>

#include "engine/core/Log.hpp"

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  engine::SetAssertHandler([](const char* condition, const char* file, int line) {
    ADD_FAILURE_AT(file, line) << "assertion failed: " << condition;
  });
  return RUN_ALL_TESTS();
}
