// Requests to web servers.
#pragma once

#include "engine/time/main_thread.h"

struct HttpRequest {
    std::string url;
    /// Without a body it is a GET, with one a POST.
    std::optional<std::string> body;
    std::string contentType = "application/x-www-form-urlencoded";
    float timeout = 30; // seconds for everything, from the look-up of the name to the last byte
    size_t longestAnswer = 16 * 1024 * 1024;
    /// A token or an identifier is in it: it goes to where `IsPrivate`, and no redirect hands it on.
    bool isSecret = false;
};

struct HttpAnswer {
    int status = 0; // as the server gave it: 404 is an answer too
    std::string body;
    std::string error; // why there is no answer; empty if there is one

    bool Arrived() const { return error.empty(); }
    bool Succeeded() const { return Arrived() && status < 400; }
};

/// Whether nobody can listen on the way to an address: it is https, or on this machine.
bool IsPrivate(const std::string& url);

/// Certificates are always checked, and https stays https.
class IHttp {
public:
    using Done = std::function<void(const HttpAnswer&)>;
    virtual ~IHttp() = default;

    /// `done` is called once, in a later frame. Ending the subscription drops the request.
    virtual Subscription Send(HttpRequest request, Done done) = 0;
    /// Nobody wants to know what became of it.
    virtual void Send(HttpRequest request) = 0;
};

/// Every byte but letters, digits and -._~ as %XX.
std::string UrlEscape(std::string_view text);

/// All requests run side by side on one thread, which is joined when this ends; what is still open is dropped.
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
