/*
 * Tests HttpClient against a local server that gives prepared answers by path. The fixture's
 * client is synchronous, so a test can read the response or catch the error right after the call,
 * and Fetch folds both into one string to compare. What the client really sent is checked through
 * the server's recorded requests.
 */
#include "framework/net/HttpClient.hpp"

#include <gmock/gmock.h>

#include <future>

#include "engine/storage/Files.hpp"
#include "framework/testing/TestHttpServer.hpp"

namespace framework {
namespace {

using testing::HasSubstr;

class HttpClientTest : public testing::Test {
 protected:
  HttpClientTest() { client.Synchronous = true; }
  /// The body, or the error.
  std::string Fetch(const std::string& url) try {
    client.Get(url);
    return client.Response.Text();
  } catch (const std::runtime_error& error) {
    return error.what();
  }
  static std::string RedirectTo(const std::string& url) {
    return "HTTP/1.1 302 Found\r\nLocation: " + url + "\r\n\r\n";
  }

  TestHttpServer server;
  HttpClient client;
};

TEST_F(HttpClientTest, ReadsEachKindOfBodyAndRefusesTruncatedOnes) {
  const std::string ok = "HTTP/1.1 200 OK\r\n";
  const std::string chunked = ok + "Transfer-Encoding: chunked\r\n\r\n";
  // The cases in order: a length of 4 cuts "fourfive" short, despite odd case and spaces in the
  // header; without a length the body runs to the end; chunk sizes are hexadecimal, so "a"
  // announces ten bytes; then come two bodies that end early, a malformed status and a redirect to
  // https.
  const std::pair<std::string, const char*> cases[] = {
      {ok + "CONTENT-length:  4 \r\n\r\nfourfive", "four"},
      {ok + "\r\nto the end", "to the end"},
      {chunked + "a\r\n0123456789\r\n2\r\nab\r\n0\r\n\r\n", "0123456789ab"},
      {chunked + "a\r\n01234", "Unterminated Stream Encountered."},
      {ok + "Content-Length: 100\r\n\r\nshort", "Unterminated Stream Encountered."},
      {"HTTP/1.1 fine\r\n\r\n", "Bad Status Code"},
      {RedirectTo("https://example.org/"), "this client has no https"}};
  for (const auto& [response, expected] : cases) {
    server.Respond("/", response);
    EXPECT_EQ(Fetch(server.Url("")), expected);
  }
  // The port is no number, so parsing fails before a connection is tried.
  EXPECT_EQ(Fetch("http://host:port/"), "the address is invalid");
}

TEST_F(HttpClientTest, RedirectsAreLimitedAndCarryNoCredentials) {
  TestHttpServer other;
  other.RespondWithBody("/there", "arrived");
  server.Respond("/here", RedirectTo(other.Url("/there")));
  EXPECT_EQ(Fetch(server.Url("/here?a=1").insert(7, "ada:secret@")), "arrived");
  EXPECT_THAT(server.Requests().at(0), HasSubstr("authorization: Basic YWRhOnNlY3JldA==\r\n"));
  EXPECT_THAT(other.Requests().at(0), testing::Not(HasSubstr("authorization")));
  // Cutting the same 7 characters leaves host and port, and the line end makes sure that the whole
  // port is compared.
  EXPECT_THAT(other.Requests().at(0), HasSubstr("host: " + other.Url("\r\n").substr(7)));

  other.Respond("/loop", RedirectTo("/loop"));
  EXPECT_EQ(Fetch(other.Url("/loop")), "too many redirects");
  // One request for "/there", then the seven that the default MaxRetryCount of 8 allows.
  EXPECT_EQ(other.Requests().size(), 1u + 7);
}

TEST_F(HttpClientTest, AFailedDownloadKeepsTheOldFile) {
  // The process id keeps test runs at the same time from sharing a file.
  const auto file = std::filesystem::temp_directory_path() / ("tessavin-download-" + std::to_string(getpid()));
  server.RespondWithBody("/whole", "old");
  // Promises 9 bytes but sends 3, so the download breaks off after its partial file was begun.
  server.Respond("/cut", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nnew");
  client.Download(server.Url("/whole"), file);
  EXPECT_THROW(client.Download(server.Url("/cut"), file), std::runtime_error);
  client.Download(server.Url("/missing"), file);
  EXPECT_EQ(client.Response.Status, 404);
  EXPECT_EQ(engine::ReadFile(file), "old");
  EXPECT_FALSE(std::filesystem::exists(file.string() + ".part"));
  std::filesystem::remove(file);
}

TEST_F(HttpClientTest, AnAsynchronousPostReportsProgress) {
  server.RespondWithBody("/", std::string(1536, 'x'));
  std::vector<float> progress;
  std::promise<std::string> completed;
  // Declared after the variables its handlers write to, so it is destroyed first and joins its
  // thread while they still exist.
  HttpClient background;
  background.AddProgressHandler(
      [&](HttpClient&, const HttpResponse& response) { progress.push_back(response.Progress()); });
  background.AddCompletedHandler([&](HttpClient&, const std::string& error) { completed.set_value(error); });
  background.Post(server.Url("/"), "hello");
  // Waits for the completed handler, after which the thread no longer touches progress or the
  // response.
  EXPECT_EQ(completed.get_future().get(), "");
  // The steps are 512 bytes each: 512 of 1536 is a third.
  EXPECT_THAT(progress, testing::ElementsAre(1.0f / 3, 2.0f / 3, 1));
  EXPECT_THAT(server.Requests().at(0), testing::EndsWith("\r\n\r\nhello"));
  EXPECT_EQ(background.InfoString(false), server.Url("/ [ POST ] [ 200 OK ] [ 1.5KB ] "));
}

}  // namespace
}  // namespace framework
