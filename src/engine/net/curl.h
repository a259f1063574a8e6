// Creates the objects of libcurl for HTTP and for sockets. Only for the .cpp files of this folder.
#pragma once

#include <curl/curl.h>

#include <string>

/// Creates a set of transfers. A thread can wait for it, and be woken by other threads. Starts the library.
CURLM* NewTransfers();
/// Creates a transfer. Certificates are checked against the machine's list, or against the file in SSL_CERT_FILE.
CURL* NewTransfer(const std::string& url, char* error);
