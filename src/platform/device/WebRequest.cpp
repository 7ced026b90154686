#include "platform/device/WebRequest.h"

#include "core/Strings.h"
#include "core/Utf.h"

namespace device {

WebRequest::WebRequest(std::string url, std::optional<QuenCore::Bytes> body, Headers headers) {
    constexpr std::string_view kFileScheme = "file://";
    std::string localFile;
    if (url.starts_with(kFileScheme)) localFile = url.substr(kFileScheme.size());
    transfer = Transfer::start({.url = std::move(url),
                                .localFile = std::move(localFile),
                                .body = std::move(body),
                                .headers = std::move(headers)});
}

WebRequest::~WebRequest() { transfer->abort(); }

const TransferResult& WebRequest::result() const {
    static const TransferResult none;
    return isDone() ? transfer->result() : none;
}

std::string WebRequest::text() const { return QuenCore::Utf::repair(QuenCore::textOf(bytes())); }

const std::string* WebRequest::header(std::string_view name) const {
    for (const auto& [key, value] : result().headers) {
        if (QuenCore::Strings::equalIgnoringCase(key, name)) return &value;
    }
    return nullptr;
}

} // namespace device
