#include "engine/net/TcpStream.hpp"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/net/HappyEyeballs.hpp"

namespace engine {
namespace {

using State = TcpStream::State;

class Listener {
 public:
  Listener() {
    sockaddr_in address = Address();
    socklen_t size = sizeof(address);
    EXPECT_EQ(bind(file_, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(file_, 0), 0);
    getsockname(file_, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
  }
  ~Listener() { close(file_); }
  int Accept() const { return accept(file_, nullptr, nullptr); }
  sockaddr_in Address() const { return {AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}}; }
  uint16_t port = 0;

 private:
  int file_ = socket(AF_INET, SOCK_STREAM, 0);
};

TEST(TcpStream, CarriesBytesBothWays) {
  const Listener listener;
  TcpStream stream("localhost", listener.port, 5);
  ASSERT_EQ(stream.Wait(5), State::Connected) << stream.Error();
  const int other = listener.Accept();
  char buffer[16];
  EXPECT_TRUE(stream.Send("ping"));
  EXPECT_EQ(std::string(buffer, static_cast<size_t>(read(other, buffer, sizeof(buffer)))), "ping");
  EXPECT_EQ(write(other, "pong", 4), 4);
  EXPECT_EQ(stream.Receive(buffer), 4);
  close(other);
  EXPECT_EQ(stream.Receive(buffer), 0);
}

TEST(TcpStream, SaysWhyItFails) {
  uint16_t unused = 0;
  {
    const Listener gone;
    unused = gone.port;
  }
  TcpStream refused("127.0.0.1", unused, 5);
  EXPECT_EQ(refused.Wait(5), State::Over);
  EXPECT_EQ(refused.Error(), "Connection refused");
  EXPECT_FALSE(refused.Send("x"));
  TcpStream unknown("no.such.host.invalid", 1, 5);
  EXPECT_EQ(unknown.Wait(30), State::Over);
  EXPECT_FALSE(unknown.Error().empty());
}

TEST(TcpStream, GivesUpOnServersThatDontAnswer) {
  const Listener busy;  // takes a connection or two into its queue and lets the others wait
  const auto start = std::chrono::steady_clock::now();
  std::vector<std::unique_ptr<TcpStream>> streams;
  for (int i = 0; i < 4; ++i) streams.push_back(std::make_unique<TcpStream>("127.0.0.1", busy.port, 0.3f));
  int givenUp = 0;
  for (const auto& stream : streams) givenUp += stream->Wait(5) == State::Over;
  EXPECT_GT(givenUp, 0);
  EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(290));
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

TEST(TcpStream, AnAddressThatDropsEverythingHoldsUpNobody) {
  const Listener full;
  const TcpStream queued("127.0.0.1", full.port, 5);
  ASSERT_EQ(queued.Wait(5), State::Connected) << "the queue takes one connection";
  const Listener listener;
  sockaddr_in names[] = {full.Address(), listener.Address()};
  addrinfo addresses[2]{};
  for (int i = 0; i < 2; ++i) {
    addresses[i].ai_family = AF_INET;
    addresses[i].ai_addr = reinterpret_cast<sockaddr*>(&names[i]);
    addresses[i].ai_addrlen = sizeof(names[i]);
  }
  addresses[0].ai_next = &addresses[1];

  std::string problem;
  const auto start = std::chrono::steady_clock::now();
  const int connected = ConnectToAny(addresses, start + std::chrono::seconds(10), problem, [] { return true; });
  ASSERT_GE(connected, 0) << problem;
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
  close(listener.Accept());
  close(connected);
}

TEST(TcpStream, ClosingEndsAWaitingReceive) {
  const Listener listener;
  TcpStream stream("127.0.0.1", listener.port, 5);
  ASSERT_EQ(stream.Wait(5), State::Connected);
  int received = 1;
  std::thread reader([&] {
    char buffer[16];
    received = stream.Receive(buffer);
  });
  std::this_thread::sleep_for(std::chrono::milliseconds(50));
  stream.Close();
  reader.join();
  EXPECT_LE(received, 0);
  EXPECT_EQ(stream.GetState(), State::Over);
}

}  // namespace
}  // namespace engine
