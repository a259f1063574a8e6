/*
 * Runs HTTP transfers on one worker thread and hands their results back to the main thread. `Http`
 * keeps the callbacks and gives each request a number; the worker knows only numbers and requests.
 * Changes reach the worker through queues under a mutex, followed by a wake-up. A finished answer
 * is posted to the main thread, which looks up the number and calls the callback if it is still
 * waiting.
 */
#include "engine/net/http.h"

#include "engine/data/text.h"
#include "engine/device/this_game.h"
#include "engine/net/curl.h"

#include <arpa/inet.h>

std::string UrlEscape(std::string_view text) {
    std::string escaped;
    for (char c : text) {
        // `strchr` also finds the zero at the end of its list, so a zero byte looks plain here.
        // The extra test of `c` below sends it to the escape as %00.
        bool plain =
            (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || std::strchr("-._~", c);
        if (plain && c) escaped += c;
        else escaped += Format("%{0:X2}", static_cast<int>(static_cast<unsigned char>(c)));
    }
    return escaped;
}

bool IsPrivate(const std::string& url) {
    std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), curl_url_cleanup);
    if (!parsed || curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return false;
    auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parsed.get(), which, &text, 0);
        std::string copy = text ? text : "";
        curl_free(text);
        return copy;
    };
    std::string host = ToLower(part(CURLUPART_HOST));
    in_addr address{};
    return part(CURLUPART_SCHEME) == "https" || host == "localhost" || host == "[::1]" ||
           (inet_pton(AF_INET, host.c_str(), &address) == 1 && ntohl(address.s_addr) >> 24 == 127);
}

/// The callbacks that wait for an answer. Only the main thread uses them.
struct Http::Open {
    std::unordered_map<int64_t, Done> waiting;
};

class Http::Worker {
public:
    using Finished = std::function<void(int64_t id, HttpAnswer)>;

    explicit Worker(Finished finished) : finished_(std::move(finished)), thread_([this] { Run(); }) {}

    // The thread must have ended before the transfers are touched here, and the transfers must
    // leave the set before the set is freed.
    ~Worker() {
        Tell([this] { stopped_ = true; });
        thread_.join();
        transfers_.clear();
        curl_multi_cleanup(multi_);
    }

    void Add(int64_t id, HttpRequest request) {
        Tell([&] { added_.emplace_back(id, std::move(request)); });
    }
    void Drop(int64_t id) {
        Tell([&] { dropped_.push_back(id); });
    }

private:
    // libcurl keeps pointers to this object, its error buffer and its body. It therefore must not
    // be copied or moved, and lives behind a `unique_ptr`.
    struct Transfer {
        // The timeout is at least 1 ms, because libcurl takes 0 as no limit.
        Transfer(CURLM* multi, int64_t id, HttpRequest r)
            : multi(multi), id(id), request(std::move(r)), easy(NewTransfer(request.url, error)) {
            auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
            set(CURLOPT_PRIVATE, this);
            set(CURLOPT_FOLLOWLOCATION, 1L);
            if (request.isSecret) {
                if (!IsPrivate(request.url)) set(CURLOPT_PROTOCOLS_STR, "https"); // makes the request fail
                set(CURLOPT_HEADERDATA, this);
                set(CURLOPT_HEADERFUNCTION, &Transfer::LookAtHeader);
            }
            set(CURLOPT_MAXREDIRS, 10L);
            set(CURLOPT_USERAGENT, ThisGame::Name);
            set(CURLOPT_ACCEPT_ENCODING, "");
            set(CURLOPT_TIMEOUT_MS, std::max(1L, static_cast<long>(request.timeout * 1000)));
            set(CURLOPT_WRITEDATA, this);
            set(CURLOPT_WRITEFUNCTION, &Transfer::Receive);
            // The size is given explicitly, so a body may contain zero bytes. libcurl does not
            // copy the body; `request` has to keep it until the transfer is gone.
            if (request.body) {
                set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
                set(CURLOPT_POSTFIELDS, request.body->data());
                headers = curl_slist_append(headers, ("Content-Type: " + request.contentType).c_str());
                headers = curl_slist_append(headers, "Expect:"); // sends long bodies at once
                set(CURLOPT_HTTPHEADER, headers);
            }
            curl_multi_add_handle(multi, easy);
        }
        Transfer(const Transfer&) = delete;
        ~Transfer() {
            curl_multi_remove_handle(multi, easy);
            curl_easy_cleanup(easy);
            curl_slist_free_all(headers);
        }

        // Returning less than `count` makes libcurl abort the transfer. With a limit of 1999, a
        // body of 1999 bytes passes and the 2000th byte ends it. The bytes are counted after
        // decompression.
        static size_t Receive(char* data, size_t, size_t count, void* self) {
            auto& transfer = *static_cast<Transfer*>(self);
            auto& body = transfer.answer.body;
            if (transfer.tooLong = body.size() + count > transfer.request.longestAnswer; transfer.tooLong) return 0;
            body.append(data, count);
            return count;
        }

        // Called for each header line. Returning 0 aborts the transfer before libcurl can follow
        // the redirect.
        static size_t LookAtHeader(char*, size_t, size_t count, void* self) {
            long status = 0;
            curl_easy_getinfo(static_cast<Transfer*>(self)->easy, CURLINFO_RESPONSE_CODE, &status);
            return status == 307 || status == 308 ? 0 : count; // these redirects would repeat the body
        }

        // Call it once, since it moves the answer out. On failure, the part of the body that did
        // arrive is discarded.
        HttpAnswer Finish(CURLcode result) {
            long status = 0;
            curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
            if (result == CURLE_OK) {
                answer.status = static_cast<int>(status);
                return std::move(answer);
            }
            // The length comes first, because libcurl itself would report only a failed write.
            std::string reason = tooLong  ? Format("The answer is longer than {0} bytes", request.longestAnswer)
                                 : *error ? error
                                          : curl_easy_strerror(result);
            return {0, {}, std::move(reason)};
        }

        CURLM* multi;
        int64_t id;
        HttpRequest request;
        char error[CURL_ERROR_SIZE] = "";
        CURL* easy;
        curl_slist* headers = nullptr;
        HttpAnswer answer;
        bool tooLong = false;
    };

    // `change` runs before this returns, so callers may capture by reference. A wake-up sent while
    // the thread is busy ends its next wait at once.
    void Tell(const std::function<void()>& change) {
        {
            std::lock_guard lock(mutex_);
            change();
        }
        curl_multi_wakeup(multi_);
    }

    void Run() {
        while (true) {
            std::vector<std::pair<int64_t, HttpRequest>> added;
            std::vector<int64_t> dropped;
            {
                // The lock is held only for the swap, so `Send` does not wait for network work.
                std::lock_guard lock(mutex_);
                if (stopped_) return;
                added.swap(added_);
                dropped.swap(dropped_);
            }
            for (auto& [id, request] : added)
                transfers_[id] = std::make_unique<Transfer>(multi_, id, std::move(request));
            // Must follow the additions: a request added and dropped in the same round would
            // otherwise start after its drop was handled.
            for (auto id : dropped) transfers_.erase(id);

            int running = 0, left = 0;
            curl_multi_perform(multi_, &running);
            while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
                if (message->msg != CURLMSG_DONE) continue;
                Transfer* transfer = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
                // Erasing destroys the transfer and makes `message` invalid, so the number is
                // copied and the result used first.
                auto id = transfer->id;
                finished_(id, transfer->Finish(message->data.result));
                transfers_.erase(id);
            }
            curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
        }
    }

    Finished finished_;
    CURLM* multi_ = NewTransfers();
    std::unordered_map<int64_t, std::unique_ptr<Transfer>> transfers_; // used only by the thread
    std::mutex mutex_;                                                 // guards the three below
    std::vector<std::pair<int64_t, HttpRequest>> added_;
    std::vector<int64_t> dropped_;
    bool stopped_ = false;
    // Declared last, so that all other members exist when the thread starts.
    std::thread thread_;
};

Http::Http(MainThread& mainThread) : open_(std::make_shared<Open>()) {
    // Runs on the worker's thread and only posts. `mainThread` must outlive this object.
    worker_ = std::make_unique<Worker>([&mainThread, open = std::weak_ptr(open_)](int64_t id, HttpAnswer answer) {
        mainThread.Post([open, id, answer = std::move(answer)] {
            auto alive = open.lock();
            if (!alive) return;
            // Taking the callback out before calling it ensures that it runs at most once, and
            // lets it send requests or end its own subscription.
            auto done = alive->waiting.extract(id);
            if (done && done.mapped()) done.mapped()(answer);
        });
    });
}

// `worker_` is destroyed before `open_`, so the thread has ended by then. Answers already posted
// find the weak pointer expired.
Http::~Http() = default;

namespace {
// The counter has no lock, so requests must be sent from one thread.
int64_t NextId() {
    static int64_t last = 0;
    return ++last;
}
} // namespace

Subscription Http::Send(HttpRequest request, Done done) {
    auto id = NextId();
    open_->waiting[id] = std::move(done);
    worker_->Add(id, std::move(request));
    return Subscription([this, id, open = std::weak_ptr(open_)] {
        auto alive = open.lock();
        // If the callback is already gone, the request was answered and there is nothing to drop.
        // `open` also shows whether `this` still exists.
        if (alive && alive->waiting.extract(id)) worker_->Drop(id);
    });
}

// No callback is stored, so the answer finds nobody waiting and is discarded.
void Http::Send(HttpRequest request) { worker_->Add(NextId(), std::move(request)); }
