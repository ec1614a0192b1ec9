#include "engine/net/Http.hpp"

#include <curl/curl.h>

#include <atomic>
#include <map>
#include <thread>

namespace engine {

/// One request with its libcurl handle and buffers.
struct Http::Transfer {
  HttpRequest request;
  std::function<void(const HttpAnswer&)> done;
  HttpAnswer answer;
  CURL* handle = curl_easy_init();
  curl_slist* headers = nullptr;
  char error[CURL_ERROR_SIZE] = "";

  ~Transfer() {
    curl_easy_cleanup(handle);
    curl_slist_free_all(headers);
  }
  static size_t OnWrite(const char* bytes, size_t, size_t count, void* self) {
    auto& [request, done, answer, handle, headers, error] = *static_cast<Transfer*>(self);
    if (answer.body.size() + count > request.limitBytes) return 0;  // aborts the transfer
    answer.body.append(bytes, count);
    return count;
  }
  void Prepare(const std::string& certificates);
  void Finish(CURLcode result);
};

void Http::Transfer::Prepare(const std::string& certificates) {
  const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };
  set(CURLOPT_URL, request.url.c_str());
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_ERRORBUFFER, error);
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  set(CURLOPT_REDIR_PROTOCOLS_STR, request.url.starts_with("https:") ? "https" : "http,https");
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 8L);
  set(CURLOPT_ACCEPT_ENCODING, "");  // every encoding that libcurl supports
  set(CURLOPT_CONNECTTIMEOUT, 10L);
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, 10L);
  set(CURLOPT_TIMEOUT, request.limitSeconds);
  set(CURLOPT_WRITEFUNCTION, &OnWrite);
  set(CURLOPT_WRITEDATA, this);
  set(CURLOPT_PRIVATE, this);
  if (!certificates.empty()) set(CURLOPT_CAINFO, certificates.c_str());
  if (request.post) {
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    set(CURLOPT_POSTFIELDS, request.body.c_str());
  }
  for (const std::string& header : request.headers) headers = curl_slist_append(headers, header.c_str());
  set(CURLOPT_HTTPHEADER, headers);
}

void Http::Transfer::Finish(CURLcode result) {
  long status = 0;
  curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
  answer.status = static_cast<int>(status);
  if (result != CURLE_OK) answer.body.clear();  // discard a partial body
  if (result == CURLE_WRITE_ERROR)
    answer.error = "the answer is too long";
  else if (result != CURLE_OK)
    answer.error = *error ? error : curl_easy_strerror(result);
  else if (status >= 400)
    answer.error = "the server answered with status " + std::to_string(status);
}

/// Runs all transfers on one background thread.
class Http::Worker {
 public:
  Worker(MainQueue& queue, std::string certificates)
      : queue_(queue), certificates_(std::move(certificates)), thread_([this] { Run(); }) {}
  void Stop() {
    stopping_ = true;
    curl_multi_wakeup(multi_);
    thread_.join();
    curl_multi_cleanup(multi_);
  }
  void Add(std::shared_ptr<Transfer> transfer) {
    ++waiting;
    commands_.Post([this, transfer] {
      transfer->Prepare(certificates_);
      curl_multi_add_handle(multi_, transfer->handle);
      running_[transfer->handle] = transfer;
    });
    curl_multi_wakeup(multi_);
  }

  std::atomic<int> waiting = 0;
  std::weak_ptr<Worker> self;  ///< responses are dropped once it has expired

 private:
  void Run() {
    while (!stopping_) {
      commands_.Run();
      int count = 0;
      curl_multi_perform(multi_, &count);
      while (const CURLMsg* message = curl_multi_info_read(multi_, &count))
        if (message->msg == CURLMSG_DONE) Deliver(message->easy_handle, message->data.result);
      curl_multi_poll(multi_, nullptr, 0, 10000, nullptr);
    }
    for (const auto& [handle, transfer] : running_) curl_multi_remove_handle(multi_, handle);
    running_.clear();
  }
  void Deliver(CURL* handle, CURLcode result) {
    const auto node = running_.extract(handle);
    curl_multi_remove_handle(multi_, handle);
    node.mapped()->Finish(result);
    queue_.Post([worker = self, transfer = node.mapped()] {
      const auto alive = worker.lock();
      if (!alive) return;
      --alive->waiting;
      transfer->done(transfer->answer);
    });
  }

  MainQueue& queue_;
  const std::string certificates_;
  CURLM* multi_ = curl_multi_init();
  MainQueue commands_;  ///< work for this thread
  std::map<CURL*, std::shared_ptr<Transfer>> running_;
  std::atomic<bool> stopping_ = false;
  std::thread thread_;
};

Http::Http(MainQueue& queue, std::string certificates) {
  static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
  static_cast<void>(ready);
  worker_ = std::make_shared<Worker>(queue, std::move(certificates));
  worker_->self = worker_;
}

Http::~Http() {
  worker_->Stop();
}

void Http::Send(HttpRequest request, std::function<void(const HttpAnswer&)> done) {
  auto transfer = std::make_shared<Transfer>();
  transfer->request = std::move(request);
  transfer->done = std::move(done);
  worker_->Add(transfer);
}

int Http::Waiting() const {
  return worker_->waiting;
}

std::string EscapeForUrl(std::string_view text) {
  char* escaped = curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size()));
  std::string result = escaped ? escaped : "";
  curl_free(escaped);
  return result;
}

}  // namespace engine
