#pragma once
#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace gameplay {

/// A TCP relay on loopback between the game and its server that misbehaves on request: it cuts the link at a chosen
/// frame, swallows frames, refuses connections, and delivers every frame in delayed pieces. One link at a time.
class Relay {
 public:
  explicit Relay(std::function<int()> serverPort);
  ~Relay();
  int Port() const { return port_; }

  void Cut();                   ///< now
  void CutBefore(int command);  ///< once, in place of the next frame with this command, in either direction
  void Push(int command, const std::string& body);  ///< to the game, as if from the server
  int Count(int command) const;                     ///< frames that were passed on
  int Connections() const { return connections_; }

  std::atomic<bool> isDown = false;    ///< closes new connections at once
  std::atomic<bool> isSilent = false;  ///< swallows what the server sends
  std::atomic<bool> splits = false;    ///< sends frames in pieces, with pauses

 private:
  void Run();
  void Serve(int game, int server);
  bool Forward(int command, const std::string& bytes, int to);

  std::function<int()> serverPort_;
  int listener_ = -1;
  int port_ = 0;
  std::atomic<int> connections_ = 0;
  std::atomic<bool> isEnding_ = false;
  std::atomic<bool> wantsCut_ = false;
  mutable std::mutex mutex_;  ///< guards the next three
  std::vector<int> cutCommands_;
  std::vector<int> passed_;
  std::string pushes_;  ///< whole frames
  std::thread thread_;
};

}  // namespace gameplay
