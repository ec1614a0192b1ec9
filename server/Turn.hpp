#pragma once
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "server/Game.hpp"

namespace server {

/// What became of a request. The text is shown to the player, or logged.
struct Outcome {
  records::CommandResult result = records::Success;
  std::string text;
  bool Failed() const { return result != records::Success; }
};

inline Outcome Refuse(std::string text, records::CommandResult result = records::Error) {
  return {result, std::move(text)};
}

/// One command at work. It changes copies of the players; Save writes all that changed in one transaction and then
/// tells the game what is new: whatever way a balance, a car, an achievement or an item came, its push follows by
/// itself. A turn that ends without Save has changed nothing.
class Turn {
 public:
  /// Throws when the player's record is missing or damaged.
  Turn(Game& game, int64_t user);

  Game& game;
  const std::shared_ptr<const tables::TableSet> tables;
  const int64_t user;
  const int64_t now;       ///< seconds since 1970
  Session* const session;  ///< of the player while in the game, else null

  template <class Row>
  const tables::ConfigTable<Row>& Table() const {
    return tables->Of<Row>();
  }
  template <class Row>
  const Row* Find(int id) const {
    return Table<Row>().GetConfigByID(id);
  }

  StoredPlayer& Stored() { return own_->now; }
  records::PlayerData& Player() { return *own_->now.mutable_data(); }
  /// Another player, to be changed along with the own one; null when there is none with that ID.
  records::PlayerData* Other(int64_t id);

  /// Shows lines of a reward to the player, with all balances and the whole bag as they are at this moment.
  void Show(records::AddPropertyReason reason, const std::vector<records::ItemInfo>& lines);
  /// To go out after saving, when the receiver is in the game.
  void Push(int64_t to, int command, const google::protobuf::Message& message);
  /// The player gets the whole record anew: for changes that no other message tells.
  void TellAll() { tellsAll_ = true; }
  /// What else belongs into the transaction, after the records.
  void Write(std::function<void(Store&)> change) { changes_.push_back(std::move(change)); }
  /// Whether the player is in a race from now on. Friends are told when it is news.
  void SetRacing(bool racing) { isRacing_ = racing; }
  /// Runs when the answer is on its way.
  std::function<void()> afterAnswer;

  void Save();  ///< once, at the end

 private:
  struct Touched {
    std::string bytes;
    StoredPlayer now;
  };
  Touched* Load(int64_t id);
  void TellWhatIsNew();

  struct Message {
    int64_t to;
    int command;
    std::shared_ptr<google::protobuf::Message> body;
  };
  std::map<int64_t, Touched> players_;
  Touched* own_;
  /// What has a push of its own, as the game knows it.
  struct {
    std::string balances, achievements, bag;
    int cars = 0;
  } before_;
  std::vector<protocol::ShowReward_Server2Client> rewards_;
  std::vector<Message> pushes_;
  std::vector<std::function<void(Store&)>> changes_;
  std::optional<bool> isRacing_;
  bool tellsAll_ = false;
};

}  // namespace server
