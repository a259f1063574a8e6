// Requests to web servers.
#pragma once

#include "engine/interface.h"
#include "engine/time/main_thread.h"

struct HttpRequest {
    std::string url;
    /// A request with a body is a POST, one without is a GET.
    std::optional<std::string> body;
    std::string contentType = "application/x-www-form-urlencoded";
    float timeout = 30; // seconds for everything, from the look-up of the name to the last byte
    size_t longestAnswer = 16 * 1024 * 1024;
    /// Set this if the request contains a token or an identifier. The request is then sent only to addresses that are
    /// `IsPrivate`, and no redirect repeats its body.
    bool isSecret = false;
};

struct HttpAnswer {
    int status = 0; // from the server; 404 is an answer too
    std::string body;
    std::string error; // why there is no answer; empty if there is one

    bool Arrived() const { return error.empty(); }
    bool Succeeded() const { return Arrived() && status < 400; }
};

/// Whether nobody can read what is sent to an address, because it uses https or is on this machine.
bool IsPrivate(const std::string& url);

/// Certificates are always checked, and https is never redirected to http.
struct IHttp : Interface {
    using Done = std::function<void(const HttpAnswer&)>;

    /// `done` is called once, in a later frame. To drop the request, end the subscription.
    virtual Subscription Send(HttpRequest request, Done done) = 0;
    /// Sends a request whose answer does not matter.
    virtual void Send(HttpRequest request) = 0;
};

/// Writes every byte as %XX, except letters, digits and -._~
std::string UrlEscape(std::string_view text);

/// All requests run in parallel on one thread. The destructor drops open requests and waits for the thread.
class Http final : public IHttp {
public:
    explicit Http(MainThread& mainThread);
    ~Http() override;
    Subscription Send(HttpRequest request, Done done) override;
    void Send(HttpRequest request) override;

private:
    class Worker;
    struct Open;
    std::shared_ptr<Open> open_;
    std::unique_ptr<Worker> worker_;
};
