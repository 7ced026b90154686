#include "platform/device/Exchange.h"

#include "core/Errors.h"
#include "core/Strings.h"

#include <algorithm>
#include <cmath>
#include <exception>

namespace Strings = QuenCore::Strings;

namespace device {

Exchange::Exchange(std::shared_ptr<Transfer> transfer)
    : owner(std::move(transfer)), content(owner->request.file, owner->request.keepBytes, owner->request.unpackGzip),
      curl(curl_easy_init()) {
    if (!curl) throw std::bad_alloc();
    setHeaders();
    setOptions();
}

void Exchange::setHeaders() {
    const auto add = [this](const std::string& line) {
        if (curl_slist* list = curl_slist_append(headerLines.get(), line.c_str())) {
            headerLines.release();
            headerLines.reset(list);
        }
    };
    add("Expect:"); // bodies go out at once
    for (auto [name, value] : owner->request.headers) {
        // A line break would start a header of its own.
        std::erase_if(value, [](char c) { return c == '\r' || c == '\n'; });
        add(value.empty() ? name + ";" : name + ": " + value);
    }
}

void Exchange::setOptions() {
    const TransferRequest& request = owner->request;
    CURL* const easy = curl.get();
    curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headerLines.get());
    if (request.body) {
        curl_easy_setopt(easy, CURLOPT_POST, 1L);
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body->size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body->empty() ? "" : (const char*)request.body->data());
    }
    // Each request has its own connection: one that several share would stay in use when a silent one is given up.
    curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(easy, CURLOPT_FAILONERROR, 1L); // status 400 and above
    constexpr double kLongestConnecting = 10;        // s: where nothing answers, another try finds the network sooner
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT,
                     long(std::ceil(std::clamp(request.timeout, 1.0, kLongestConnecting))));
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    // While a server's name is still looked up, neither the next request nor the game's end waits for it.
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, curlError.data());

    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, onContent);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, onHeader);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, onProgress);
    curl_easy_setopt(easy, CURLOPT_XFERINFODATA, this);
}

std::size_t Exchange::onContent(char* data, std::size_t, std::size_t size, void* exchange) {
    auto& self = *static_cast<Exchange*>(exchange);
    self.owner->tellResponse();
    try {
        self.content.write(QuenCore::bytesOf({data, size}));
        return size;
    } catch (const std::exception& error) { // must not pass through libcurl
        self.contentError = error.what();
        return 0; // ends the transfer
    }
}

std::size_t Exchange::onHeader(char* line, std::size_t, std::size_t size, void* exchange) {
    auto& self = *static_cast<Exchange*>(exchange);
    self.lastMove = std::chrono::steady_clock::now();
    const std::string_view text(line, size);
    if (text.starts_with("HTTP/")) self.headers.clear(); // the answer before was a redirect
    if (const size_t colon = text.find(':'); colon != text.npos) {
        self.headers.emplace_back(text.substr(0, colon), Strings::trim(text.substr(colon + 1)));
    }
    return size;
}

int Exchange::onProgress(void* exchange, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t sent) {
    auto& self = *static_cast<Exchange*>(exchange);
    if (now + sent != self.moved) {
        self.moved = now + sent;
        self.lastMove = std::chrono::steady_clock::now();
    }
    if (total > 0) self.owner->tellProgress(std::min(double(now) / double(total), 1.0));
    return 0;
}

bool Exchange::isSilentTooLong() const {
    const std::chrono::duration<double> silence = std::chrono::steady_clock::now() - lastMove;
    return silence.count() > owner->request.timeout;
}

void Exchange::finish(CURLcode code) {
    if (owner->isAborted()) return fail("aborted"); // nobody looks for its file
    if (!contentError.empty()) return fail(contentError);
    if (code != CURLE_OK) return fail(curlError[0] ? curlError.data() : curl_easy_strerror(code));
    try {
        content.finish();
    } catch (const std::exception& error) {
        return fail(error.what());
    }
    owner->finish({{}, content.size(), content.takeBytes(), std::move(headers)});
}

void Exchange::fail(std::string error) {
    content.discard();
    owner->finish({std::move(error), 0, {}, std::move(headers)});
}

} // namespace device
