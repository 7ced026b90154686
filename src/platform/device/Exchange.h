// One request as libcurl sees it, and the way of its answer.
#pragma once

#include "platform/device/ContentSink.h"
#include "platform/device/Transfer.h"

#include <array>
#include <chrono>
#include <curl/curl.h>
#include <memory>
#include <string>

namespace device {

class Exchange {
public:
    // Throws when the file for the content can't be made.
    explicit Exchange(std::shared_ptr<Transfer> transfer);

    CURL* handle() const { return curl.get(); }
    Transfer& transfer() const { return *owner; }

    bool isSilentTooLong() const;
    void finish(CURLcode code);
    void fail(std::string error);

private:
    void setOptions();
    void setHeaders();

    static std::size_t onContent(char* data, std::size_t, std::size_t size, void* exchange);
    static std::size_t onHeader(char* line, std::size_t, std::size_t size, void* exchange);
    static int onProgress(void* exchange, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t sent);

    struct CloseCurl {
        void operator()(CURL* opened) const { curl_easy_cleanup(opened); }
        void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    };

    const std::shared_ptr<Transfer> owner;
    ContentSink content;
    Headers headers;
    std::string contentError;

    std::unique_ptr<curl_slist, CloseCurl> headerLines;
    std::array<char, CURL_ERROR_SIZE> curlError{};
    curl_off_t moved = 0; // bytes, both ways
    std::chrono::steady_clock::time_point lastMove = std::chrono::steady_clock::now();
    std::unique_ptr<CURL, CloseCurl> curl; // goes first
};

} // namespace device
