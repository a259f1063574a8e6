#include "engine/net/curl.h"

#include "engine/data/text.h"

#include <csignal>

CURLM* NewTransfers() {
    static const CURLcode started = [] {
        std::signal(SIGPIPE, SIG_IGN); // a broken connection is an error, and must not end the program
        return curl_global_init(CURL_GLOBAL_DEFAULT);
    }();
    CURLM* transfers = started == CURLE_OK ? curl_multi_init() : nullptr;
    if (!transfers) throw std::runtime_error("The network library does not start");
    return transfers;
}

CURL* NewTransfer(const std::string& url, char* error) {
    CURL* transfer = curl_easy_init();
    if (!transfer) throw std::bad_alloc();
    curl_easy_setopt(transfer, CURLOPT_URL, url.c_str());
    curl_easy_setopt(transfer, CURLOPT_ERRORBUFFER, error);
    curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(transfer, CURLOPT_REDIR_PROTOCOLS_STR,
                     ToLower(url).starts_with("http://") ? "http,https" : "https");
    curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYHOST, 2L);
    if (const char* file = std::getenv("SSL_CERT_FILE")) curl_easy_setopt(transfer, CURLOPT_CAINFO, file);
    curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
    // Does not wait for a name look-up that hangs. Otherwise, it would delay the end of the program.
    curl_easy_setopt(transfer, CURLOPT_QUICK_EXIT, 1L);
    return transfer;
}
