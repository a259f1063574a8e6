// What our two users of libcurl share. For their .cpp files only.
#pragma once

#include <curl/curl.h>

/// A set of transfers; also waits, and can be woken from other threads. Starts the library.
CURLM* NewTransfers();
/// A transfer whose certificates are checked: against the machine's list, or the file that SSL_CERT_FILE names.
CURL* NewTransfer(const std::string& url, char* error);
