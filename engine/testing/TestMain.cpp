#include <gmock/gmock.h>

#include "engine/core/Log.hpp"

int main(int count, char** words) {
  testing::InitGoogleMock(&count, words);
  engine::SetAssertHandler([](const char* condition, const char* file, int line) {
    ADD_FAILURE_AT(file, line) << "broken promise: " << condition;
  });
  return RUN_ALL_TESTS();
}
