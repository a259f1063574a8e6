// For tests: requests that wait until the test answers them.
#pragma once

#include "engine/net/http.h"

class FakeHttp final : public IHttp {
public:
    // The list and the subscription share one `Open`, so ending the subscription sets a flag that
    // `Answer` sees. The entry stays in the list, where a test can still inspect it.
    Subscription Send(HttpRequest request, Done done) override {
        auto open = std::make_shared<Open>(Open{std::move(request), std::move(done)});
        requests.push_back(open);
        return Subscription([open] { open->dropped = true; });
    }
    void Send(HttpRequest request) override {
        requests.push_back(std::make_shared<Open>(Open{std::move(request), {}}));
    }

    /// Answers the newest request.
    void Answer(const HttpAnswer& answer) {
        // At least one request must have been sent, because `back` needs a filled list. Answering
        // removes nothing, so a second call reaches the same request again.
        auto open = requests.back();
        if (!open->dropped && open->done) open->done(answer);
    }

    struct Open {
        HttpRequest request;
        Done done;
        bool dropped = false;
    };
    std::vector<std::shared_ptr<Open>> requests;
};
