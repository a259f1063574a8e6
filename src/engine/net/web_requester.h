// Requests to web servers that answer in JSON.
#pragma once

#include "engine/container/service.h"
#include "engine/data/fields.h"
#include "engine/net/http.h"
#include "engine/streams/pending.h"

template <class T>
struct WebResponse {
    int64_t ResponseCode = 0; // of HTTP
    T Value{};                // empty if there was no body
    std::string Error;        // why it failed: no connection, a status of 400 or above, or a body that is no `T`

    bool IsSuccess() const { return Error.empty(); }
};

/// If `T` is `std::string`, the value is the unchanged body.
template <class T>
struct IWebRequester : Interface {
    using Callback = std::function<void(const WebResponse<T>&)>;
    /// Calls `callback` in a later frame.
    virtual void Get(const std::string& url, Callback callback) = 0;
};

/// Create one for each class that sends requests: the destructor drops open requests.
template <class T>
class WebRequester final : public Implements<IWebRequester<T>> {
public:
    explicit WebRequester(IHttp& http) : http_(http) {}

    void Get(const std::string& url, typename IWebRequester<T>::Callback callback) override {
        pending_.Add([&](std::function<void()> arrived) {
            return http_.Send({url},
                              [arrived = std::move(arrived), callback = std::move(callback)](const HttpAnswer& answer) {
                                  arrived();
                                  if (callback) callback(Read(answer));
                              });
        });
    }

private:
    static WebResponse<T> Read(const HttpAnswer& answer) {
        WebResponse<T> response{answer.status};
        if (!answer.Arrived()) response.Error = answer.error;
        else if (!answer.Succeeded()) response.Error = "HTTP " + std::to_string(answer.status);
        else if constexpr (std::is_same_v<T, std::string>) response.Value = answer.body;
        else if (!answer.body.empty()) {
            try {
                response.Value = FromJson<T>(Json::Parse(answer.body, "answer"), "answer", false);
            } catch (const DataError& error) {
                response.Error = error.what();
            }
        }
        return response;
    }

    IHttp& http_;
    Pending pending_;
};
