#include "core/Errors.h"
#include "core/Json.h"
#include "core/NumberText.h"
#include "core/Utf.h"

namespace QuenCore::Json {

namespace {

void writeUnit(std::string& out, char16_t unit) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    out += "\\u";
    for (int shift = 12; shift >= 0; shift -= 4) out += kDigits[(unit >> shift) & 15];
}

void writeText(std::string& out, std::string_view text) {
    out += '"';
    for (std::size_t at = 0; at < text.size();) {
        const char c = text[at];
        if (c >= 32 && c < 127) {
            if (c == '"' || c == '\\') out += '\\';
            out += c;
            at++;
            continue;
        }
        const char32_t codePoint = Utf::next(text, at);
        switch (codePoint) {
        case '\b': out += "\\b"; break;
        case '\t': out += "\\t"; break;
        case '\n': out += "\\n"; break;
        case '\f': out += "\\f"; break;
        case '\r': out += "\\r"; break;
        default:
            if (codePoint < 0x10000) {
                writeUnit(out, static_cast<char16_t>(codePoint));
            } else {
                writeUnit(out, static_cast<char16_t>(0xD7C0 + (codePoint >> 10)));
                writeUnit(out, static_cast<char16_t>(0xDC00 + (codePoint & 0x3FF)));
            }
        }
    }
    out += '"';
}

void write(std::string& out, const Value& value) {
    switch (value.kind()) {
    case Value::Kind::Null: out += "null"; return;
    case Value::Kind::Bool: out += value.as<bool>() ? "true" : "false"; return;
    case Value::Kind::Int32:
    case Value::Kind::Int64:
    case Value::Kind::UInt32: out += value.ToString(); return;
    case Value::Kind::Float: out += NumberText::json(value.as<float>()); return;
    case Value::Kind::Double: out += NumberText::json(value.as<double>()); return;
    case Value::Kind::Text: writeText(out, value.text()); return;
    case Value::Kind::Object: {
        const char* separator = "{";
        for (const auto& [key, entry] : *value.object()) {
            out += separator;
            writeText(out, key);
            out += ':';
            write(out, entry);
            separator = ",";
        }
        out += value.object()->size() == 0 ? "{}" : "}";
        return;
    }
    case Value::Kind::Array: {
        const char* separator = "[";
        for (const Value& element : *value.array()) {
            out += separator;
            write(out, element);
            separator = ",";
        }
        out += value.array()->length() == 0 ? "[]" : "]";
        return;
    }
    case Value::Kind::Other: break;
    }
    throw CastError("no JSON form for this kind of value");
}

} // namespace

std::string encode(const Value& value) {
    std::string text;
    write(text, value);
    return text;
}

} // namespace QuenCore::Json
