/*
 * Tests the log senders against a small HTTP server on the loopback address. LogServer accepts and
 * records requests on its own thread, while WaitFor steps the frame loop on the test's thread so
 * that answers and retry timers get their turn. The tests then compare the recorded requests with
 * what was logged.
 */
#include "engine/time/main_thread.h"
#include "services/logging/gelf_logger.h"
#include "services/logging/loggly.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// Answers each request with the next status, and repeats the last one.
class LogServer {
public:
    explicit LogServer(std::vector<int> statuses) : statuses_(std::move(statuses)) {
        sockaddr_in where{};
        where.sin_family = AF_INET;
        where.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof where;
        // The port is still zero, so the system picks a free one. getsockname then writes it back
        // into `where` for the address.
        bind(handle_, reinterpret_cast<sockaddr*>(&where), size);
        getsockname(handle_, reinterpret_cast<sockaddr*>(&where), &size);
        address = "http://127.0.0.1:" + std::to_string(ntohs(where.sin_port)) + "/";
        // Listening starts before the constructor returns, so a request sent right afterwards
        // waits in the backlog instead of being refused.
        listen(handle_, 8);
        thread_ = std::thread([this] {
            // Serves one connection after the other. The loop ends when accept fails, which the
            // destructor brings about.
            for (int client; (client = accept(handle_, nullptr, nullptr)) >= 0; close(client)) Serve(client);
        });
    }
    ~LogServer() {
        // Wakes the thread from its blocking accept; without this, join would wait forever. The
        // handle is closed only after the join, so the thread never works with a closed one.
        shutdown(handle_, SHUT_RDWR);
        thread_.join();
        close(handle_);
    }
    // Returns a copy, because the server thread may add a request while the test reads.
    std::vector<std::string> Requests() {
        std::lock_guard lock(mutex_);
        return requests_;
    }

    std::string address;

private:
    void Serve(int client) {
        std::string text;
        // TCP may deliver a request in pieces. The 4 skips the blank line after the head, and 16
        // is the length of "Content-Length: ". With the blank line found at 100 and a length of
        // 50, the request is whole at 154 characters.
        auto isWhole = [&] {
            size_t head = text.find("\r\n\r\n"), length = text.find("Content-Length: ");
            return head != text.npos && length != text.npos &&
                   text.size() >= head + 4 + std::stoul(text.substr(length + 16));
        };
        char buffer[4096];
        while (!isWhole()) {
            ssize_t count = recv(client, buffer, sizeof buffer, 0);
            // The client hung up early: nothing is recorded and no status is used up.
            if (count <= 0) return;
            text.append(buffer, static_cast<size_t>(count));
        }
        std::lock_guard lock(mutex_);
        // The number of earlier requests is the index. With three statuses, the fourth request
        // gets min(3, 2), the last one again.
        int status = statuses_[std::min(requests_.size(), statuses_.size() - 1)];
        // Recorded before the answer goes out, so a request that has been answered is already
        // counted.
        requests_.push_back(text);
        std::string answer =
            "HTTP/1.1 " + std::to_string(status) + " -\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        // Without MSG_NOSIGNAL, a client that has hung up would end the whole test program with
        // SIGPIPE.
        send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
    }

    std::vector<int> statuses_;
    std::mutex mutex_; // guards `requests_`
    std::vector<std::string> requests_;
    int handle_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::thread thread_;
};

// The order of the members matters: the loop needs the clock, the main thread and the timers need
// the loop, and Http needs the main thread.
struct LoggingTest : testing::Test {
    LogCapture log;
    Clock clock;
    FrameLoop loop{clock};
    MainThread mainThread{loop};
    Timers timers{loop, clock};
    Device device;
    InMemoryPlayerPrefsManager prefs;
    Http http{mainThread};

    // Gives up after 2000 rounds of at least 2 ms, so after four seconds or more. Steps of 0.1 s
    // let the short retry pauses pass quickly. The final check also fails if too many requests
    // came.
    void WaitFor(LogServer& server, size_t requests) {
        for (int i = 0; i < 2000 && server.Requests().size() < requests; i++) {
            loop.Step(0.1f);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        EXPECT_EQ(server.Requests().size(), requests);
    }
    /// The messages that the server has received, in their order.
    static std::vector<std::string> Texts(LogServer& server, std::string_view key) {
        std::vector<std::string> texts;
        for (auto& request : server.Requests())
            texts.push_back(Json::Parse(request.substr(request.find("\r\n\r\n") + 4))[key].AsText());
        return texts;
    }
    std::unique_ptr<GelfLogger> Gelf(const std::string& host) {
        return std::make_unique<GelfLogger>(http, timers, device, clock, prefs, GelfServer{host, "test"},
                                            std::vector<std::string>{"Chatter"});
    }
};

// Three of the seven messages get through: a tagged line, an error and the exception. The untagged
// line, the denied tag, the warning and the error after the exception do not.
TEST_F(LoggingTest, TaggedLinesAndErrorsAreSent) {
    LogServer server({200});
    auto gelf = Gelf(server.address);
    gelf->SetAnalyticsDeviceId("device-7");
    Log::Info("no tag");
    Log::Info("[Chatter] denied");
    // The stray bracket in front must not spoil the search for the tag.
    Log::Info("] [Shop] opens");
    Log::Warning("[Shop] runs low");
    Log::Error("fire");
    Log::Exception(std::runtime_error("the end"));
    Log::Error("of the session");
    WaitFor(server, 3);
    EXPECT_THAT(Texts(server, "short_message"), ElementsAre("] [Shop] opens", "fire", "the end"));
    EXPECT_THAT(server.Requests()[2], HasSubstr("\"level\":2,"));
    EXPECT_THAT(server.Requests()[0],
                HasSubstr("\"_session\":\"1\",\"_source\":\"test\",\"_analytics_device_id\":\"device-7\""));
    EXPECT_EQ(prefs.GetValue<int32_t>("GelfLogger.Session.Number"), 1);
}

TEST_F(LoggingTest, ALineIsSentUntilItArrivesOrIsRejected) {
    // The first line uses up 503, 429 and 200. The second is refused with 400 and not repeated,
    // and the third gets the last 200, which makes five requests.
    LogServer server({503, 429, 200, 400, 200});
    auto gelf = Gelf(server.address);
    for (auto text : {"first", "second", "third"}) Log::Error("{0}", text);
    WaitFor(server, 5);
    EXPECT_THAT(Texts(server, "short_message"), ElementsAre("first", "first", "first", "second", "third"));
}

TEST_F(LoggingTest, TheLatestLogLinesAreKeptUntilTheServerAnswers) {
    std::string address = LogServer({200}).address; // this server no longer exists
    auto gelf = Gelf(address);
    for (int i = 0; i < 70; i++) Log::Error("{0}", i);
    EXPECT_EQ(gelf->Waiting().size(), GelfLogger::MostWaiting);
    EXPECT_THAT(gelf->Waiting().front(), HasSubstr("\"short_message\":\"6\""));
}

TEST_F(LoggingTest, TheLogServiceGetsEachLineSeparately) {
    LogServer server({500});
    // The sink adds one to the stored number, so the line carries session 5.
    prefs.SetValue("Loggly.Session.Number", 4);
    // The loopback address passes the encryption check although it begins with http, unlike the
    // address in the next test.
    Loggly loggly(http, device, prefs, {server.address + "inputs/", "secret"}, {});
    Log::Error("fire");
    WaitFor(server, 1);
    EXPECT_THAT(server.Requests()[0], HasSubstr("POST /inputs/secret/tag/http"));
    EXPECT_THAT(server.Requests()[0], HasSubstr("\"LogType\":\"Error\",\"OS\":\"windowseditor\""));
    EXPECT_THAT(server.Requests()[0], HasSubstr("\"Session\":5,"));
    // The token is part of the URL, so sending must not write that URL to the log.
    for (auto& line : log.Messages()) EXPECT_EQ(line.text.find("secret"), std::string::npos);
}

TEST_F(LoggingTest, TheTokenIsNeverSentUnencrypted) {
    EXPECT_THROW(Loggly(http, device, prefs, {"http://logs.example/inputs/", "secret"}, {}), std::invalid_argument);
}

} // namespace
