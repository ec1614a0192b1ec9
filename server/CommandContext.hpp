#pragma once
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "server/Game.hpp"

namespace server {

/// The result of a command. The text is shown to the player or logged.
struct Outcome {
  records::CommandResult result = records::Success;
  std::string text;
  bool Failed() const { return result != records::Success; }
};

inline Outcome Reject(std::string text, records::CommandResult result = records::Error) {
  return {result, std::move(text)};
}

/// The unit of work of one command. Handlers change copies of player records. Save writes all changed records in one
/// transaction, then compares balances, cars, achievements and the item bag with their earlier state and pushes what
/// changed to the client. Without Save, nothing changes.
class CommandContext {
 public:
  /// Throws DatabaseError if the player's record is missing or corrupt.
  CommandContext(Game& game, int64_t user);

  Game& game;
  const std::shared_ptr<const tables::TableSet> tables;
  const int64_t user;
  const int64_t now;       ///< Unix time
  Session* const session;  ///< null unless the player is in the game

  template <class Row>
  const tables::ConfigTable<Row>& Table() const {
    return tables->Of<Row>();
  }
  template <class Row>
  const Row* Find(int id) const {
    return Table<Row>().GetConfigByID(id);
  }

  StoredPlayer& Stored() { return own_->record; }
  records::PlayerData& Player() { return *own_->record.mutable_data(); }
  /// Loads another player into the same transaction. Null if there is no such player.
  StoredPlayer* OtherStored(int64_t id);
  records::PlayerData* OtherPlayer(int64_t id);

  /// Queues a reward push, with a snapshot of the current balances and item bag.
  void ShowReward(records::AddPropertyReason reason, const std::vector<records::ItemInfo>& lines);
  /// Queues a push. It is sent after saving, if the receiver is in the game.
  void Push(int64_t to, int command, const google::protobuf::Message& message);
  /// Pushes the whole record after saving, for changes that have no push of their own.
  void RequestFullSync() { needsFullSync_ = true; }
  /// Adds a further write to the transaction, after the records.
  void AddWrite(std::function<void(Store&)> change) { extraWrites_.push_back(std::move(change)); }
  /// Sets whether the player is racing. Friends are notified of a change.
  void SetRacing(bool racing) { isRacing_ = racing; }
  /// Runs after the response has been queued.
  std::function<void()> afterResponse;

  void Save();  ///< call once, last

 private:
  struct LoadedPlayer {
    std::string bytes;
    StoredPlayer record;
  };
  LoadedPlayer* Load(int64_t id);
  void PushChanges();

  struct PendingPush {
    int64_t to;
    int command;
    std::shared_ptr<google::protobuf::Message> body;
  };
  std::map<int64_t, LoadedPlayer> players_;
  LoadedPlayer* own_;
  /// The initial state of the parts that have their own push, for change detection.
  struct {
    std::string balances;
    std::string achievements;
    std::string bag;
    int cars = 0;
  } before_;
  std::vector<protocol::ShowReward_Server2Client> rewards_;
  std::vector<PendingPush> pushes_;
  std::vector<std::function<void(Store&)>> extraWrites_;
  std::optional<bool> isRacing_;
  bool needsFullSync_ = false;
};

}  // namespace server
