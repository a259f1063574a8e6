// Shared by the two users of libcurl. Only for their .cpp files.
#pragma once

#include <curl/curl.h>

#include <string>

/// Makes a set of transfers, which can also wait and be woken from other threads. Starts the library.
CURLM* NewTransfers();
/// Makes a transfer that checks certificates against the machine's list, or against the file that SSL_CERT_FILE names.
CURL* NewTransfer(const std::string& url, char* error);
