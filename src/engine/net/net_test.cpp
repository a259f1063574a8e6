/*
 * Tests HTTP requests, sockets and background work against real servers on the loopback address. A
 * `Server` accepts connections on its own thread and gives each one to a test's function as a
 * `Line`, which hides whether TLS is used. HTTP tests step the frame loop until an answer comes,
 * while socket tests wait on a `Heard`, which gathers events into one text. Waits have time
 * limits, so a failure shows up as a wrong result and does not hang the run. Results that a
 * server's thread writes are often read only after `Stop` has joined it.
 */
#include "engine/data/resources.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "engine/net/background.h"
#include "engine/net/geo_location_service.h"
#include "engine/net/http.h"
#include "engine/net/sockets.h"

#include <gtest/gtest.h>

#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <arpa/inet.h>
#include <future>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using namespace std::literals;

std::vector<uint8_t> Bytes(std::string_view text) { return {text.begin(), text.end()}; }

sockaddr_in Loopback(const char* address = "127.0.0.1") {
    // The port stays 0, which lets the system choose a free one in `bind`.
    sockaddr_in where{};
    where.sin_family = AF_INET;
    inet_pton(AF_INET, address, &where.sin_addr);
    return where;
}
/// Opens a socket and binds it to any free port. Nothing waits on it for longer than five seconds.
int Bound(int type, const char* address = "127.0.0.1") {
    int handle = socket(AF_INET, type | SOCK_CLOEXEC, 0);
    // On a listening socket, this limit also applies to `accept`.
    timeval patience{5, 0};
    setsockopt(handle, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    auto where = Loopback(address);
    EXPECT_EQ(bind(handle, reinterpret_cast<sockaddr*>(&where), sizeof where), 0);
    return handle;
}
// Asks the system for the port, as `Bound` did not choose it. Returns it in the byte order of the
// machine.
int PortOf(int handle) {
    sockaddr_in where{};
    socklen_t size = sizeof where;
    getsockname(handle, reinterpret_cast<sockaddr*>(&where), &size);
    return ntohs(where.sin_port);
}

/// The server's end of a connection. It is encrypted if there is a context.
class Line {
public:
    // The result of the handshake is not checked here. After a failed one, `Read` returns nothing,
    // so the serving function sees an empty request.
    Line(int handle, SSL_CTX* context) : handle_(handle), secure_(context ? SSL_new(context) : nullptr) {
        if (secure_) {
            SSL_set_fd(secure_, handle_);
            SSL_accept(secure_);
        }
    }
    // `SSL_free` accepts null, and does not close a handle that was set with `SSL_set_fd`.
    ~Line() { SSL_free(secure_), close(handle_); }

    /// Returns the next bytes; empty once the client has disconnected.
    std::string Read(size_t most = 4096) {
        std::string data(most, '\0');
        auto count =
            secure_ ? SSL_read(secure_, data.data(), static_cast<int>(most)) : recv(handle_, data.data(), most, 0);
        // Errors and time-outs give a negative count and so an empty result too. Five seconds of
        // silence therefore look like a disconnected client.
        data.resize(static_cast<size_t>(std::max<ssize_t>(count, 0)));
        return data;
    }
    // Returns fewer bytes if the connection ends or falls silent first.
    std::string ReadExactly(size_t count) {
        std::string data;
        while (data.size() < count) {
            auto more = Read(count - data.size());
            if (more.empty()) break;
            data += more;
        }
        return data;
    }
    /// Reads a request up to its empty line.
    std::string ReadHead() {
        std::string head;
        // Reads single bytes, so that nothing of the body is taken from the connection along with
        // the head.
        for (std::string next; !head.ends_with("\r\n\r\n") && !(next = Read(1)).empty();) head += next;
        return head;
    }
    void Write(std::string_view data) {
        // `MSG_NOSIGNAL` turns a write to a client that has gone into an error; without it, the
        // signal could end the test program.
        if (secure_) SSL_write(secure_, data.data(), static_cast<int>(data.size()));
        else send(handle_, data.data(), data.size(), MSG_NOSIGNAL);
    }

private:
    int handle_;
    SSL* secure_;
};

/// Serves one connection after another on the loopback address, from its own thread.
class Server {
public:
    explicit Server(std::function<void(Line&)> serve, SSL_CTX* context = nullptr)
        : serve_(std::move(serve)), context_(context) {
        // Listening begins before the thread does, so a client can connect as soon as the
        // constructor returns. Up to about 64 connections queue while another is being served.
        listen(handle_, 64);
        thread_ = std::thread([this] { Run(); });
    }
    ~Server() {
        // The thread must end before the handle is closed, because it is using the handle in
        // `accept`.
        Stop();
        close(handle_);
    }
    // Also waits for a connection that is being served. After it returns, a test can read what the
    // serving function wrote without a lock. A second call does no harm, as the thread is no
    // longer joinable.
    void Stop() {
        shutdown(handle_, SHUT_RDWR); // ends the wait for the next connection
        if (thread_.joinable()) thread_.join();
    }
    int Port() const { return PortOf(handle_); }
    std::string Address(std::string_view scheme = "http") const {
        return std::string(scheme) + "://127.0.0.1:" + std::to_string(Port());
    }

private:
    void Run() {
        while (true) {
            int client = accept(handle_, nullptr, nullptr);
            // No client came within the five seconds of `Bound`, so the wait starts again. After
            // `shutdown`, `accept` fails with a different error and the loop ends.
            if (client < 0 && errno == EAGAIN) continue;
            if (client < 0) return;
            // A client that stays connected but says nothing cannot hold up `Stop` for good.
            timeval patience{5, 0};
            setsockopt(client, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
            // Destroyed at the end of each round, which closes the connection once `serve_`
            // returns.
            Line line(client, context_);
            serve_(line);
        }
    }
    // Bound during construction, so `Port` and `Address` are valid from the start.
    int handle_ = Bound(SOCK_STREAM);
    std::function<void(Line&)> serve_;
    SSL_CTX* context_;
    std::thread thread_;
};

/// A port that nobody listens on.
int ClosedPort() {
    // The port is free again after the close, so a connection to it is refused.
    int handle = Bound(SOCK_STREAM), port = PortOf(handle);
    close(handle);
    return port;
}

void WaitForTheClientToGo(Line& line) {
    // Also returns after five seconds without data, because `Read` is then empty.
    while (!line.Read().empty()) {}
}

/// Reads a whole request, and sends back the result of `answer`.
auto Web(std::function<std::string(const std::string& request)> answer) {
    return [answer](Line& line) {
        std::string request = line.ReadHead();
        size_t at = request.find("Content-Length: ");
        // The name with its colon and space has 16 characters, and `stoul` stops at the end of the
        // line. Without the length, the server could not tell where the body ends, since the
        // client keeps the connection open.
        if (at != std::string::npos) request += line.ReadExactly(std::stoul(request.substr(at + 16)));
        line.Write(answer(request));
    };
}
// `Connection: close` matches `Server`, which closes after one answer, and makes the client open a
// new connection for its next request.
std::string Answer(std::string_view status, std::string_view body) {
    return "HTTP/1.1 " + std::string(status) + "\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n\r\n" + std::string(body);
}

/// A certificate for 127.0.0.1 that no authority has signed.
struct OwnCertificate {
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    std::string pem;
    ~OwnCertificate() { SSL_CTX_free(context); }

    OwnCertificate() {
        std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
        std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
        // The field counts from zero, so 2 stands for version 3, the version that allows
        // extensions.
        X509_set_version(certificate.get(), 2);
        // Valid from one hour ago until one hour from now.
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
        X509_set_pubkey(certificate.get(), key.get());
        X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_ASC,
                                   reinterpret_cast<const uint8_t*>("test"), -1, -1, 0);
        // Issuer and subject are the same, so the certificate vouches for itself. A client accepts
        // it only if it is in the client's own list, which the tests arrange with `pem`.
        X509_set_issuer_name(certificate.get(), X509_get_subject_name(certificate.get()));
        // Clients compare an IP address with this extension. The common name `test` would not
        // match 127.0.0.1.
        std::unique_ptr<X509_EXTENSION, void (*)(X509_EXTENSION*)> names(
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1"), X509_EXTENSION_free);
        X509_add_ext(certificate.get(), names.get(), -1);
        // Signing comes after all fields are set, because the signature covers them.
        X509_sign(certificate.get(), key.get(), EVP_sha256());
        // The context takes its own references, so the certificate and key may be freed at the end
        // of the constructor.
        SSL_CTX_use_certificate(context, certificate.get());
        SSL_CTX_use_PrivateKey(context, key.get());
        std::unique_ptr<BIO, int (*)(BIO*)> out(BIO_new(BIO_s_mem()), BIO_free);
        PEM_write_bio_X509(out.get(), certificate.get());
        char* text = nullptr;
        long size = BIO_get_mem_data(out.get(), &text);
        // `text` points into the memory of `out`, so it is copied before `out` is freed.
        pem.assign(text, static_cast<size_t>(size));
    }
};

// --- HTTP ---

struct HttpTest : testing::Test {
    // Keeps a proxy from the environment out of the way; the requests must reach the local servers
    // directly.
    HttpTest() { setenv("no_proxy", "127.0.0.1", 1); }

    // Sends a request and plays the frames until its answer arrives, for at least ten seconds if
    // none does. The subscription ends on return, so a late answer cannot write to the local
    // `answer`.
    HttpAnswer Fetch(HttpRequest request) {
        std::optional<HttpAnswer> answer;
        auto subscription = http.Send(std::move(request), [&](const HttpAnswer& a) { answer = a; });
        // Even an immediate failure must wait for a later frame, so nothing may have arrived yet.
        EXPECT_FALSE(answer);
        for (int i = 0; i < 10000 && !answer; i++) {
            std::this_thread::sleep_for(1ms);
            loop.Step(0.001f);
        }
        return answer.value_or(HttpAnswer{});
    }

    Clock clock;
    FrameLoop loop{clock};
    MainThread mainThread{loop};
    // Declared last and so destroyed first, while the main thread it posts to still exists.
    Http http{mainThread};
};

TEST_F(HttpTest, SendsGetAndPostRequests) {
    std::string seen;
    Server server(Web([&](const std::string& request) {
        seen = request;
        if (request.starts_with("GET /missing")) return Answer("404 Not Found", "no such page");
        if (request.starts_with("GET /moved"))
            return "HTTP/1.1 302 Found\r\nLocation: /here\r\nContent-Length: 0\r\nConnection: close\r\n\r\n"s;
        return Answer("200 OK", "hello");
    }));
    auto answer = Fetch({server.Address() + "/moved"});
    EXPECT_TRUE(answer.Succeeded());
    EXPECT_EQ(answer.status, 200);
    EXPECT_EQ(answer.body, "hello");
    // The server saw two requests. `seen` holds the later one, which shows that the redirect was
    // followed.
    EXPECT_TRUE(seen.starts_with("GET /here ")) << seen;

    answer = Fetch({server.Address() + "/missing"});
    EXPECT_TRUE(answer.Arrived());
    EXPECT_FALSE(answer.Succeeded());
    EXPECT_EQ(answer.status, 404);
    EXPECT_EQ(answer.body, "no such page");

    std::string body(100000, 'x');
    // A zero byte inside the body shows that its length is passed on, not found by looking for the
    // end of a string.
    body[5] = '\0';
    Fetch({server.Address(), body, "text/plain"});
    EXPECT_TRUE(seen.starts_with("POST / ")) << seen;
    EXPECT_NE(seen.find("Content-Type: text/plain\r\n"), std::string::npos);
    EXPECT_TRUE(seen.ends_with("\r\n\r\n" + body));
}

TEST_F(HttpTest, FailuresHaveAReasonAndNoStatus) {
    Server silent(WaitForTheClientToGo);
    Server longWinded(Web([](auto&) { return Answer("200 OK", std::string(2000, 'x')); }));
    Server broken(Web([](auto&) { return "HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nhal"s; }));
    // Each case pairs a request with a part of the expected reason. The long answer has 2000 bytes
    // against a limit of 1999. The broken one promises 50 bytes and sends 3, so libcurl reports 47
    // outstanding.
    struct {
        HttpRequest request;
        std::string_view reason;
    } cases[] = {
        {{silent.Address(), {}, "", 0.2f}, "timed out"},
        {{longWinded.Address(), {}, "", 5, 1999}, "longer than 1999"},
        {{broken.Address()}, "47 bytes"},
        {{"http://127.0.0.1:" + std::to_string(ClosedPort())}, "connect"},
        {{"file:///etc/hostname"}, "file"},
        {{""}, ""},
    };
    for (auto& [request, reason] : cases) {
        auto answer = Fetch(request);
        EXPECT_FALSE(answer.Arrived()) << request.url;
        EXPECT_EQ(answer.status, 0);
        EXPECT_NE(answer.error.find(reason), std::string::npos) << answer.error;
    }
}

TEST_F(HttpTest, SecretsAreSentOnlyOverPrivateConnections) {
    for (auto& [url, isPrivate] : {std::pair("https://logs.example/in", true),
                                   {"http://127.0.0.1:80/in", true},
                                   {"http://localhost/in", true},
                                   {"http://[::1]:5/in", true},
                                   {"http://logs.example/in", false},
                                   {"http://127.0.0.1.logs.example/in", false},
                                   {"http://127.0.0.1:80@logs.example/in", false},
                                   {"https", false},
                                   {"", false}})
        EXPECT_EQ(IsPrivate(url), isPrivate) << url;
    // This address leads to the own machine, but `IsPrivate` does not recognise the form. The
    // request is therefore limited to https and fails with an error that names http.
    EXPECT_NE(Fetch({.url = "http://[::ffff:127.0.0.1]/", .isSecret = true}).error.find("http"), std::string::npos);

    std::vector<std::string> seen;
    Server server(Web([&](const std::string& request) {
        seen.push_back(request);
        auto status = request.starts_with("POST /again") ? "307 Again" : "302 Found";
        if (request.starts_with("GET")) return Answer("200 OK", "here");
        return "HTTP/1.1 "s + status + "\r\nLocation: /other\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
    }));
    // A 307 asks the client to repeat the POST with its body, so the transfer is aborted. After a
    // 302, libcurl goes on with a GET, which has no body.
    EXPECT_FALSE(Fetch({.url = server.Address() + "/again", .body = "pass", .isSecret = true}).Arrived());
    EXPECT_EQ(Fetch({.url = server.Address() + "/found", .body = "pass", .isSecret = true}).body, "here");
    // The three are the POST to `/again`, the POST to `/found` and the GET of `/other`. A fourth
    // would mean that the 307 was followed.
    ASSERT_EQ(seen.size(), 3u);
    EXPECT_EQ(seen[2].find("pass"), std::string::npos);
}

TEST_F(HttpTest, AServerWithoutAValidCertificateGetsNoRequest) {
    OwnCertificate certificate;
    int served = 0;
    Server server(Web([&](const std::string& request) {
                      // The function runs even if the handshake failed, but with an empty request,
                      // which adds 0.
                      served += !request.empty();
                      return Answer("200 OK", "secret");
                  }),
                  certificate.context);
    auto answer = Fetch({server.Address("https")});
    EXPECT_NE(answer.error.find("certificate"), std::string::npos) << answer.error;
    EXPECT_EQ(served, 0);
}

TEST_F(HttpTest, ThePlayersCityIsAcceptedOnlyFromATrustedServer) {
    // Checks the address that the game ships with; the rest of the test uses a local server
    // instead.
    EXPECT_TRUE(Resources().Load<WebAddresses>("web_addresses").geoIp.starts_with("https://"));
    OwnCertificate certificate;
    Server server(Web([](auto&) { return Answer("200 OK", R"({"geoplugin_city": "Oslo"})"); }), certificate.context);
    TemporaryFolder folder;
    folder.Write("trusted.pem", certificate.pem);
    WebAddresses addresses{.geoIp = server.Address("https")};
    InMemoryPlayerPrefsManager prefs;
    DateTimeService time(clock);
    WebRequester<LocationVo> requester(http);
    GeoLocationService service(prefs, requester, time, addresses, {});
    LogCapture log;
    std::string heard;
    // The first round fails and saves nothing, so the second has to ask the server again. Both use
    // the same `Http`, because the certificate file is looked up for each new transfer.
    for (bool known : {false, true}) {
        if (known) setenv("SSL_CERT_FILE", (folder.Path() / "trusted.pem").c_str(), 1);
        heard.clear();
        service.RetrieveLocation([&](const LocationVo& location) { heard = location.City; },
                                 [&] { heard = "nowhere"; });
        for (int i = 0; i < 10000 && heard.empty(); i++) {
            std::this_thread::sleep_for(1ms);
            loop.Step(0.001f);
        }
        EXPECT_EQ(heard, known ? "Oslo" : "nowhere");
    }
    // Later tests in the same process must not inherit this certificate.
    unsetenv("SSL_CERT_FILE");
}

TEST_F(HttpTest, ACancelledRequestReportsNothing) {
    bool told = false;
    // Atomic, because the server's thread sets it while the test polls it.
    std::atomic<bool> left = false;
    Server silent([&](Line& line) {
        WaitForTheClientToGo(line);
        left = true;
    });
    auto dropped = http.Send({silent.Address()}, [&](auto&) { told = true; });
    Server server(Web([](auto&) { return Answer("200 OK", ""); }));
    http.Send({server.Address()}); // without a callback
    // Succeeds while the silent server still holds the first request open, which shows that
    // requests do not wait for each other.
    EXPECT_TRUE(Fetch({server.Address()}).Succeeded());
    dropped.End();
    for (int i = 0; i < 4000 && !left; i++) std::this_thread::sleep_for(1ms); // shorter than the server's timeout
    // Ending the subscription must close the connection as well, and not merely forget the
    // callback.
    EXPECT_TRUE(left);
    EXPECT_FALSE(told);
}

TEST(Http, EscapesSpecialCharacters) { EXPECT_EQ(UrlEscape("a b+c&\u00e4-._~"), "a%20b%2Bc%26%C3%A4-._~"); }

// --- sockets ---

/// Records the events of a socket.
struct Heard {
    // The functions keep a pointer to this object, so it must outlive the socket. The tests
    // declare it first for that reason. The spaces in the texts separate events from the data
    // around them.
    SocketEvents Events() {
        return {
            [this] { Tell("open "); },
            [this](std::vector<uint8_t> data, const std::string&) { Tell(std::string(data.begin(), data.end())); },
            [this](ESocketFailure failure, const std::string&, int) { Tell(" " + NameOf(failure)); },
        };
    }
    void Tell(const std::string& what) {
        // Events may come from another thread than the one that waits in `Until`.
        std::lock_guard lock(mutex);
        text += what;
        changed.notify_all();
    }
    /// Returns all events as soon as they end with `end`, or after ten seconds.
    std::string Until(std::string_view end) {
        // The text is not cleared, so each call returns everything since the start. After a
        // time-out it returns what there is, and the comparison in the test then shows what was
        // heard.
        std::unique_lock lock(mutex);
        changed.wait_for(lock, 10s, [&] { return text.ends_with(end); });
        return text;
    }
    std::mutex mutex;
    std::condition_variable changed;
    std::string text;
};

void Echo(Line& line) {
    // `bye` is not sent back. It ends the function and thereby the connection, so a test can make
    // the server hang up.
    for (std::string data; !(data = line.Read()).empty() && !data.ends_with("bye");) line.Write(data);
}

TEST(Sockets, TcpDeliversAllBytesInOrder) {
    Server server(Echo);
    Heard heard;
    Sockets sockets;
    auto socket = sockets.ConnectTcp("127.0.0.1", server.Port(), heard.Events());
    ASSERT_EQ(heard.Until("open "), "open ");
    std::string all = "open ";
    // The pieces add up to 20490 bytes, and the server reads at most 4096 at a time, so they
    // return cut up differently. Only the joined text can be compared.
    for (int i = 0; i < 200; i++) {
        std::string piece = std::to_string(i) + std::string(100, '.');
        all += piece;
        socket->Write(Bytes(piece));
    }
    // Only the last piece contains 199, so this waits for the end of the data.
    EXPECT_EQ(heard.Until("199" + std::string(100, '.')), all);
    socket->Write(Bytes("bye"));
    EXPECT_EQ(heard.Until(" ClosedByPeer"), all + " ClosedByPeer");
    // The peer has gone; writing must still be harmless.
    socket->Write(Bytes("to nobody"));
}

TEST(Sockets, ConnectionsToOtherMachinesAreEncrypted) {
    std::string first;
    Server server([&](Line& line) { first = line.ReadExactly(2); });
    Heard heard;
    // The address reaches the local server but is not written as a loopback address, so the client
    // has to begin with TLS. The `Sockets` object is gone after this line, while the socket goes
    // on working.
    auto socket = Sockets().ConnectTcp("[::ffff:127.0.0.1]", server.Port(), heard.Events());
    EXPECT_EQ(heard.Until("Connect"), " Connect");
    // Joins the server's thread, so that `first` can be read.
    server.Stop();
    // A TLS handshake record begins with type 0x16, followed by the major version 3.
    EXPECT_EQ(first, "\x16\x03") << "the client did not begin with TLS";
}

TEST(Sockets, FailedConnectionsAreReported) {
    Sockets sockets;
    Heard tcp, web, udp;
    int port = ClosedPort();
    auto first = sockets.ConnectTcp("127.0.0.1", port, tcp.Events());
    auto second = sockets.ConnectWebSocket("ws://127.0.0.1:" + std::to_string(port), web.Events(), false);
    // A port of -1 is out of range. That is reported as an event, like a refused connection,
    // whereas a wrong scheme below throws at once.
    auto third = sockets.OpenUdp("127.0.0.1", -1, 0, udp.Events());
    for (auto heard : {&tcp, &web, &udp}) EXPECT_EQ(heard->Until("Connect"), " Connect");
    EXPECT_THROW(sockets.ConnectWebSocket("http://127.0.0.1", {}, false), std::invalid_argument);
}

TEST(Sockets, AClosedSocketReportsNothing) {
    Heard heard, end;
    Server server([&](Line& line) {
        Echo(line);
        end.Tell("left");
    });
    Sockets sockets;
    auto socket = sockets.ConnectTcp("127.0.0.1", server.Port(), heard.Events());
    heard.Until("open ");
    socket->Write(Bytes("x"));
    socket->Close();
    // The echo of `x` may or may not have arrived before the close. The text is therefore taken
    // afterwards, and must not grow from the old socket any more.
    std::string before = heard.Until("");
    socket->Write(Bytes("z"));
    // The server leaves its loop only when the client disconnects, so `Close` must really end the
    // connection.
    EXPECT_EQ(end.Until("left"), "left");

    // A socket may be destroyed at any moment.
    for (int i = 0; i < 20; i++) sockets.ConnectTcp("127.0.0.1", server.Port(), {})->Write(Bytes("y"));

    // Closes the socket from its own event.
    std::promise<ISocket*> opened;
    SocketEvents events = heard.Events();
    // The event can run before `ConnectTcp` has returned the socket, so it waits on the future for
    // the pointer. The future is shared because `std::function` needs a function that can be
    // copied.
    events.opened = [&, itself = opened.get_future().share()] {
        itself.get()->Close();
        heard.Tell("closed");
    };
    auto second = sockets.ConnectTcp("127.0.0.1", server.Port(), events);
    opened.set_value(second.get());
    EXPECT_EQ(heard.Until("closed"), before + "closed");
}

/// Greets a client as a WebSocket server does.
void Greet(Line& line) {
    auto head = line.ReadHead();
    // The header's name with colon and space has 19 characters, and the key is 24 characters of
    // Base64. The text appended is the fixed one from the WebSocket standard.
    auto key = head.substr(head.find("Sec-WebSocket-Key: ") + 19, 24) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    uint8_t digest[20], text[30];
    EVP_Digest(key.data(), key.size(), digest, nullptr, EVP_sha1(), nullptr);
    // 20 bytes become 28 characters and a closing zero, which fit into the 30 of `text`.
    EVP_EncodeBlock(text, digest, sizeof digest);
    // The names are in lower case and one has no space after its colon. HTTP allows both, so the
    // client must accept them.
    line.Write("HTTP/1.1 101 Switching Protocols\r\nupgrade: websocket\r\nsec-websocket-accept:" +
               std::string(reinterpret_cast<char*>(text)) + "\r\n\r\n");
}

/// Returns the next frame of a client: its first byte, then its data without the mask.
std::string ReadFrame(Line& line) {
    std::string head = line.ReadExactly(2);
    // The top bit of the second byte says that the data is masked, which the standard demands of
    // clients.
    if (head.size() < 2 || !(head[1] & 0x80)) return "no masked frame";
    size_t length = head[1] & 0x7f;
    // Lengths up to 125 stand in the byte itself. 126 announces two more bytes and 127 eight,
    // highest first: 00 C8 gives 200.
    if (length >= 126) {
        size_t bytes = length == 126 ? 2 : 8;
        length = 0;
        for (char c : line.ReadExactly(bytes)) length = length << 8 | static_cast<uint8_t>(c);
    }
    std::string mask = line.ReadExactly(4), data = line.ReadExactly(length);
    // The mask's four bytes repeat over the data, and applying them a second time restores it.
    for (size_t i = 0; i < data.size(); i++) data[i] = static_cast<char>(data[i] ^ mask[i % 4]);
    return head[0] + data;
}

TEST(Sockets, WebSocketsCarryWholeMessages) {
    // With the short message, these sizes cover all three ways to write a length: 5 in the byte
    // itself, 200 in two bytes and 70000 in eight.
    std::string longOne(70000, 'x'), middle(200, 'y');
    std::vector<std::string> frames;
    Server server([&](Line& line) {
        Greet(line);
        for (int i = 0; i < 3; i++) frames.push_back(ReadFrame(line));
        line.Write("\x01\x03Hel\x89\x04ping\x80\x02lo"); // a message in two frames, with a ping in between
        // 0x11170 is 70000 and 0xC8 is 200. The suffix `s` keeps the zero bytes, at which a plain
        // literal would be cut off. The last frame closes the connection.
        line.Write("\x82\x7f\0\0\0\0\0\x01\x11\x70"s + longOne + "\x82\x7e\0\xc8"s + middle + "\x88\0"s);
        // The client owes two replies: a pong that repeats `ping`, and a close frame.
        for (int i = 0; i < 2; i++) frames.push_back(ReadFrame(line));
    });
    Heard heard;
    Sockets sockets;
    auto socket = sockets.ConnectWebSocket(server.Address("ws"), heard.Events(), false);
    ASSERT_EQ(heard.Until("open "), "open ");
    for (auto& message : {"short"s, middle, longOne}) socket->Write(Bytes(message));
    // `Hello` arrives whole, and the ping in the middle causes no event.
    EXPECT_EQ(heard.Until("ClosedByPeer"), "open Hello" + longOne + middle + " ClosedByPeer");
    socket.reset();
    // `frames` belongs to the server's thread until this has joined it.
    server.Stop();
    EXPECT_EQ(frames, (std::vector{"\x82short"s, "\x82" + middle, "\x82" + longOne, "\x8aping"s, "\x88"s}));
}

TEST(Sockets, InvalidWebSocketFramesEndTheConnection) {
    // The first case is a masked frame, which a server must not send, and the fourth has a
    // reserved type. The last promises 5 bytes but the connection ends after 3, so it counts as a
    // disconnection and not as a reading error.
    struct {
        std::string_view frames;
        std::string_view end;
    } cases[] = {
        {"\x82\x85mask....."sv, " Read"},
        {"\x80\x02lo"sv, " Read"},                               // the end of a message that never began
        {"\x82\x7f\x7f\xff\xff\xff\xff\xff\xff\xff"sv, " Read"}, // a length that is far too large
        {"\x83\0"sv, " Read"},
        {"\x89\x7e\0\x7e"sv, " Read"}, // a ping of more than 125 bytes
        {"\x09\x01?"sv, " Read"},      // half a ping
        {"\x82\x05Hel"sv, " ClosedByPeer"},
    };
    // Selects the frames that the server sends. It moves on only after the end of the current case
    // was heard.
    size_t next = 0;
    Server server([&](Line& line) {
        Greet(line);
        line.Write(cases[next].frames);
    });
    for (; next < std::size(cases); next++) {
        Heard heard;
        auto socket = Sockets().ConnectWebSocket(server.Address("ws"), heard.Events(), false);
        EXPECT_EQ(heard.Until(cases[next].end), "open " + std::string(cases[next].end)) << next;
    }
}

TEST(Sockets, SecureWebSocketsCheckTheCertificate) {
    OwnCertificate certificate;
    std::string request;
    Server server(
        [&](Line& line) {
            // Stays empty if the client rejects the certificate, because no request follows a
            // failed handshake.
            request = line.ReadHead();
            line.Write(Answer("404 Not Found", ""));
        },
        certificate.context);
    TemporaryFolder folder;
    folder.Write("trusted.pem", certificate.pem);
    Sockets sockets;
    for (bool known : {false, true}) {
        // The second round trusts the certificate, so the request goes out. The answer is 404 and
        // not a WebSocket greeting, and the connection fails all the same.
        if (known) setenv("SSL_CERT_FILE", (folder.Path() / "trusted.pem").c_str(), 1);
        Heard heard;
        auto socket = sockets.ConnectWebSocket(server.Address("wss") + "/game", heard.Events(), true);
        EXPECT_EQ(heard.Until("Connect"), " Connect"); // this server always fails, but only a trusted one gets any data
        EXPECT_EQ(request.starts_with("GET /game HTTP/1.1\r\n"), known) << request;
    }
    unsetenv("SSL_CERT_FILE");
}

TEST(Sockets, UdpReceivesOnlyFromItsPeer) {
    // The stranger has another loopback address, so its packets differ from the peer's in both
    // address and port.
    int peer = Bound(SOCK_DGRAM), stranger = Bound(SOCK_DGRAM, "127.0.0.2");
    Heard heard;
    auto socket = Sockets().OpenUdp("127.0.0.1", PortOf(peer), 0, heard.Events());
    heard.Until("open ");
    socket->Write(Bytes("question"));
    std::array<char, 100> buffer;
    sockaddr_in sender{};
    socklen_t size = sizeof sender;
    auto* to = reinterpret_cast<sockaddr*>(&sender);
    // Also notes the address of the client's socket, which the test needs in order to reply to it.
    auto count = recvfrom(peer, buffer.data(), buffer.size(), 0, to, &size);
    EXPECT_EQ(std::string_view(buffer.data(), static_cast<size_t>(std::max<ssize_t>(count, 0))), "question");
    // Sent before the real answer, so a socket that accepted it would have `lie` in its text by
    // the time `answer` arrives.
    sendto(stranger, "lie", 3, 0, to, size);
    sendto(peer, "answer", 6, 0, to, size);
    EXPECT_EQ(heard.Until("answer"), "open answer");
    close(peer);
    close(stranger);
}

// --- background work ---

TEST(Background, BackgroundWorkRunsInOrderAndCanRepeat) {
    LogCapture log;
    Heard heard;
    std::atomic<int> ticks = 0;
    Background background;
    auto late = background.After(0.05f, [&] { heard.Tell("late"); });
    auto never = background.After(0.02f, [&] { heard.Tell("never"); });
    // Ended before it is due at 0.02 seconds. If it ran all the same, its text would stand before
    // `late`, which is due at 0.05.
    never.End();
    // The exception must be logged and must not stop the thread, as the work posted after it still
    // has to run.
    background.Post([] { throw std::runtime_error("[Test] one piece of work fails"); });
    background.Post([&] { heard.Tell("first "); });
    background.Post([&] { heard.Tell("second "); });
    EXPECT_EQ(heard.Until("late"), "first second late");
    // Makes sure that pending log lines are written before the test looks for one.
    Log::Flush();
    EXPECT_TRUE(log.Has("one piece of work fails"));

    Subscription every = background.Every(0.001f, [&] {
        // Reports only the fifth tick, which proves that the work repeats. The counter is atomic
        // because the test reads it from its own thread.
        if (++ticks == 5) heard.Tell(" five");
        std::this_thread::sleep_for(1ms);
    });
    heard.Until("five");
    every.End(); // waits for a tick that is running
    int after = ticks;
    // Long enough for several more ticks at an interval of 1 ms, if the subscription had not
    // ended.
    std::this_thread::sleep_for(10ms);
    EXPECT_EQ(ticks, after);
}

} // namespace
