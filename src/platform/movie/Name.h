// A text that exists once: comparing two names compares two pointers. For names of display objects, frame labels and
// event types. They are kept for ever, so never make names of texts that players write. Main thread only.
#pragma once

#include <string>
#include <string_view>

namespace movie {

class Name {
public:
    Name() = default; // the empty name
    Name(std::string_view text) : text_(find(text)) {}
    Name(const std::string& text) : Name(std::string_view(text)) {}
    Name(const char* text) : Name(text ? std::string_view(text) : std::string_view()) {}

    const std::string& text() const;
    bool empty() const { return !text_; }
    bool operator==(const Name&) const = default;
    // Found for names only: elsewhere it would make names of texts that are compared with each other.
    friend bool operator==(const Name& name, std::string_view text) { return std::string_view(name.text()) == text; }

private:
    static const std::string* find(std::string_view text);

    const std::string* text_ = nullptr;
};

} // namespace movie
