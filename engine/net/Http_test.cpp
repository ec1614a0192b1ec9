#include "engine/net/Http.hpp"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <optional>
#include <sstream>
#include <thread>

namespace engine {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

/// Runs test_server.py beside the tests.
class HttpTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    std::string name = std::filesystem::temp_directory_path() / "tessavin-http-XXXXXX";
    folder = mkdtemp(name.data());
    std::ostringstream command;
    command << "exec python3 engine/net/test_server.py " << folder;  // a path writes itself in quotes
    server = popen(command.str().c_str(), "w");
    for (int i = 0; i < 1000 && !std::filesystem::exists(folder / "ports"); ++i)
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::ifstream(folder / "ports") >> port >> safePort;
    ASSERT_NE(safePort, 0) << "the test server didn't start";
  }
  static void TearDownTestSuite() {
    pclose(server);
    std::filesystem::remove_all(folder);
  }

  HttpAnswer Ask(Http& http, HttpRequest request) {
    std::optional<HttpAnswer> answer;
    http.Send(std::move(request), [&](const HttpAnswer& given) { answer = given; });
    EXPECT_EQ(http.Waiting(), 1);
    for (int i = 0; i < 1000 && !answer; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      queue.Run();
    }
    EXPECT_EQ(http.Waiting(), 0);
    return answer.value_or(HttpAnswer{-1, "nothing came", {}});
  }
  static std::string Plain(const std::string& path) { return "http://127.0.0.1:" + std::to_string(port) + path; }
  static std::string Safe(const std::string& path) { return "https://localhost:" + std::to_string(safePort) + path; }

  static inline std::filesystem::path folder;
  static inline FILE* server = nullptr;
  static inline int port = 0, safePort = 0;
  MainQueue queue;
};

TEST_F(HttpTest, Answers) {
  Http http(queue, folder / "certificate.pem");
  const struct {
    HttpRequest request;
    int status;
    const char *body, *error;
  } cases[] = {{{Plain("/hello")}, 200, "hello", ""},
               {{Safe("/hello")}, 200, "hello", ""},
               {{Plain("/moved")}, 200, "hello", ""},
               {{Plain("/missing")}, 404, "nothing here", "status 404"},
               {{Plain("/sign"), true, "{\"a\": 1}", {"Sign: abc"}}, 200, "abc:{\"a\": 1}", ""},
               {{Plain("/silent"), false, {}, {}, 1}, 0, "", "timed out"},
               {{Plain("/long"), false, {}, {}, 60, 99999}, 200, "", "too long"},
               {{Safe("/unsafe")}, 302, "", "http"},
               {{"file:///etc/hostname"}, 0, "", "file"},
               {{"http://127.0.0.1:1/"}, 0, "", "connect"},
               {{"no address"}, 0, "", ""}};
  for (const auto& [request, status, body, error] : cases) {
    SCOPED_TRACE(request.url);
    const HttpAnswer answer = Ask(http, request);
    EXPECT_EQ(answer.status, status);
    EXPECT_THAT(answer.error, HasSubstr(error));
    EXPECT_EQ(answer.error.empty(), status == 200 && !*error);
    EXPECT_EQ(answer.body, body);
  }
}

TEST_F(HttpTest, RejectsUntrustedCertificates) {
  Http http(queue);
  const HttpAnswer answer = Ask(http, {Safe("/hello")});
  EXPECT_EQ(answer.status, 0);
  EXPECT_THAT(answer.error, HasSubstr("certificate"));
  EXPECT_THAT(answer.body, IsEmpty());
}

TEST_F(HttpTest, CancelsPendingRequests) {
  auto http = std::make_unique<Http>(queue);
  bool called = false;
  for (const char* path : {"/silent", "/hello"}) http->Send({Plain(path)}, [&](const HttpAnswer&) { called = true; });
  std::this_thread::sleep_for(std::chrono::milliseconds(50));
  http.reset();
  queue.Run();
  EXPECT_FALSE(called);
}

TEST(EscapeForUrl, KeepsOnlySafeLetters) {
  EXPECT_EQ(EscapeForUrl("a b&ü"), "a%20b%26%C3%BC");
}

}  // namespace
}  // namespace engine
