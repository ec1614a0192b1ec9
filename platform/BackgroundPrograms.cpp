/*
 * Runs a program on a detached thread and hands its output back through a coroutine. The thread
 * fills a future, which the coroutine polls once per frame. The worker thread doesn't touch
 * running_, so the count needs no lock.
 */
#include "platform/BackgroundPrograms.hpp"

#include <future>
#include <thread>

#include "engine/core/RunProgram.hpp"
#include "framework/CoroutineManager.hpp"

namespace platform {

using ProgramOutput = std::optional<std::string>;

// Takes both parameters by value, so they live in the coroutine's frame; references would dangle
// once Run returns.
static engine::Task AwaitOutput(std::future<ProgramOutput> output, BackgroundPrograms::OutputCallback done) {
  while (output.wait_for(std::chrono::seconds(0)) != std::future_status::ready) co_await engine::NextFrame();
  done(output.get());
}

void BackgroundPrograms::Run(std::vector<std::string> command, std::chrono::seconds timeout, OutputCallback done) {
  std::packaged_task<ProgramOutput()> job([=] { return engine::RunProgram(command, "", timeout); });
  std::future<ProgramOutput> output = job.get_future();
  std::thread(std::move(job)).detach();  // it shares nothing but the future, and must not hold up the game's exit
  ++running_;
  const auto finish = [this, done = std::move(done)](const ProgramOutput& result) {
    // Counted down first, so that done already sees this program as ended.
    --running_;
    done(result);
  };
  framework::CoroutineManager::Instance().StartRoutine(AwaitOutput(std::move(output), finish));
}

}  // namespace platform
