#include "engine/net/spreadsheet.h"

#include "engine/log/log.h"

void SpreadsheetConnection::Create(std::vector<std::pair<std::string, std::string>> form,
                                   std::function<void(const std::string&)> callback) {
    auto fail = [](float elapsed, std::string_view error) {
        Log::Error("Connection error after {0} seconds: {1} {0}", elapsed, error);
    };
    if (!IsPrivate(settings_.Url)) return fail(0, "the password is sent only to https addresses");

    form.emplace_back("ssid", settings_.Spreadsheet);
    form.emplace_back("pass", settings_.Password);
    std::string body;
    for (auto& [name, value] : form) body += (body.empty() ? "" : "&") + UrlEscape(name) + "=" + UrlEscape(value);

    pending_.Add([&](std::function<void()> arrived) {
        HttpRequest request{settings_.Url, std::move(body)};
        request.timeout = settings_.Timeout;
        request.isSecret = true;
        return http_.Send(std::move(request), [=, start = std::chrono::steady_clock::now(),
                                               timeout = settings_.Timeout](const HttpAnswer& answer) {
            arrived();
            float elapsed = std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count();
            if (answer.Succeeded()) {
                if (callback) callback(answer.body);
            } else if (!answer.Arrived() && elapsed >= timeout) {
                Log::Error("Time out: {0}", elapsed);
            } else {
                fail(elapsed, answer.Arrived() ? "HTTP " + std::to_string(answer.status) : answer.error);
            }
        });
    });
}
