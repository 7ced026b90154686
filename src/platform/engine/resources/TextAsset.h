// A packaged text, or any other content that the layer doesn't know.
#pragma once

#include "core/Bytes.h"
#include "platform/engine/Asset.h"

namespace engine {

class TextAsset : public Asset {
public:
    explicit TextAsset(QuenCore::Bytes content) : content_(std::move(content)) {}

    const char* kindName() const override { return "Text"; }

    std::string_view text() const { return QuenCore::textOf(content_); }
    const QuenCore::Bytes& bytes() const { return content_; }

    void destroy() override {
        content_ = {};
        Asset::destroy();
    }

private:
    QuenCore::Bytes content_;
};

} // namespace engine
