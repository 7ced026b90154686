#include "core/JsonWriter.h"

#include "core/Errors.h"
#include "core/FPVec2.h"
#include "core/FPVec3.h"
#include "core/FewBytes.h"
#include "core/Json.h"
#include "core/Nesting.h"
#include "core/NumberText.h"
#include "core/Utf.h"
#include "core/Vec2.h"
#include "core/Vec3.h"

#include <charconv>
#include <cstring>
#include <mutex>
#include <typeindex>
#include <unordered_map>

namespace QuenCore {

namespace {

void _fix64Exporter(const Fix64& number, JsonWriter& writer) { writer.value(number.RawValue()); }

template<auto... components, class Vector>
void writeRaw(const Vector& vector, JsonWriter& writer) {
    writer.beginArray();
    (writer.value((vector.*components).RawValue()), ...);
    writer.endArray();
}
void _fpVec2Exporter(const FPVec2& vector, JsonWriter& writer) { writeRaw<&FPVec2::x, &FPVec2::y>(vector, writer); }
void _fpVec3Exporter(const FPVec3& vector, JsonWriter& writer) {
    writeRaw<&FPVec3::x, &FPVec3::y, &FPVec3::z>(vector, writer);
}

void writeMembers(std::initializer_list<std::pair<const char*, float>> members, JsonWriter& writer) {
    writer.beginObject();
    for (const auto& [name, number] : members) {
        writer.key(name);
        writer.value(number);
    }
    writer.endObject();
}
void _vec2Exporter(const Vec2& vector, JsonWriter& writer) { writeMembers({{"x", vector.x}, {"y", vector.y}}, writer); }
void _vec3Exporter(const Vec3& vector, JsonWriter& writer) {
    writeMembers({{"x", vector.x}, {"y", vector.y}, {"z", vector.z}}, writer);
}

} // namespace

void JsonWriter::grow(std::size_t count) {
    const auto used = static_cast<std::size_t>(at_ - buffer_.get());
    const std::size_t size = std::max<std::size_t>(1024, 2 * used + count);
    auto* const larger = static_cast<char*>(std::realloc(buffer_.get(), size));
    if (!larger) throw std::bad_alloc();
    static_cast<void>(buffer_.release()); // realloc has freed it
    buffer_.reset(larger);
    at_ = larger + used;
    end_ = larger + size;
}

std::string JsonWriter::take() {
    separated_ = true;
    return {buffer_.get(), std::exchange(at_, buffer_.get())};
}

void JsonWriter::separate() {
    need(64);
    if (!separated_) *at_++ = ',';
    separated_ = false;
}

void JsonWriter::begin(char bracket) {
    separate();
    *at_++ = bracket;
    separated_ = true;
}

void JsonWriter::end(char bracket) {
    need(1);
    *at_++ = bracket;
    separated_ = false;
}

void JsonWriter::key(std::string_view name) {
    separate();
    quoted(name);
    need(1);
    *at_++ = ':';
    separated_ = true;
}

void JsonWriter::value(const Value& value) {
    switch (value.kind()) {
    case Value::Kind::Object: {
        const Nesting level;
        beginObject();
        for (const auto& [name, entry] : *value.object()) {
            key(name);
            this->value(entry);
        }
        return endObject();
    }
    case Value::Kind::Array: {
        const Nesting level;
        beginArray();
        for (const Value& element : *value.array()) this->value(element);
        return endArray();
    }
    case Value::Kind::Other: return boxed(*value.boxed());
    default: break;
    }

    separate(); // which makes room for all numbers
    const auto word = [this](std::string_view text) { at_ += text.copy(at_, text.size()); };
    const auto integer = [this](std::int64_t number) { at_ = std::to_chars(at_, at_ + 32, number).ptr; };
    switch (value.kind()) {
    case Value::Kind::Bool: return word(value.as<bool>() ? "true" : "false");
    case Value::Kind::Int32: return integer(value.as<std::int32_t>());
    case Value::Kind::Int64: return integer(value.as<std::int64_t>());
    case Value::Kind::UInt32: return integer(value.as<std::uint32_t>());
    case Value::Kind::Float: at_ = NumberText::json(value.as<float>(), at_); return;
    case Value::Kind::Double: at_ = NumberText::json(value.as<double>(), at_); return;
    case Value::Kind::Text: return quoted(value.text());
    default: return word("null");
    }
}

namespace {

// Letters that stand as they are between quotes.
bool isPlain(char c) { return c >= 32 && c < 127 && c != '"' && c != '\\'; }

} // namespace

void JsonWriter::quoted(std::string_view text) {
    need(1);
    *at_++ = '"';
    for (std::size_t at = 0; at < text.size();) {
        need(16); // an escaped letter takes up to 12
        if (!isPlain(text[at])) {
            escaped(Utf::next(text, at));
            continue;
        }
        const std::size_t end = std::min(text.size(), at + static_cast<std::size_t>(end_ - at_));
        for (; end - at >= 8; at += 8, at_ += 8) {
            const std::uint64_t word = FewBytes::load(&text[at]);
            if (FewBytes::below(word, ' ') | FewBytes::equalTo(word, '"') | FewBytes::equalTo(word, '\\') |
                FewBytes::beyondAscii(word | (word + FewBytes::kOnes))) // 127 too
                break;
            std::memcpy(at_, &word, sizeof word);
        }
        while (at < end && isPlain(text[at])) *at_++ = text[at++];
    }
    need(1);
    *at_++ = '"';
}

void JsonWriter::escaped(char32_t codePoint) {
    const auto pair = [this](char letter) {
        *at_++ = '\\';
        *at_++ = letter;
    };
    const auto unit = [&](char32_t unit) {
        pair('u');
        for (int shift = 12; shift >= 0; shift -= 4) *at_++ = "0123456789ABCDEF"[(unit >> shift) & 15];
    };
    switch (codePoint) {
    case '"':
    case '\\': return pair(static_cast<char>(codePoint));
    case '\b': return pair('b');
    case '\t': return pair('t');
    case '\n': return pair('n');
    case '\f': return pair('f');
    case '\r': return pair('r');
    default: break;
    }
    if (codePoint < 0x10000) return unit(codePoint);
    unit(0xD7C0 + (codePoint >> 10));
    unit(0xDC00 + (codePoint & 0x3FF));
}

// --- types of one's own

namespace {

std::mutex exporting;

std::unordered_map<std::type_index, JsonWriter::Exporter>& exporters() {
    static std::unordered_map<std::type_index, JsonWriter::Exporter> exporters{
        {typeid(Fix64), JsonWriter::exportAs<Fix64, _fix64Exporter>},
        {typeid(FPVec2), JsonWriter::exportAs<FPVec2, _fpVec2Exporter>},
        {typeid(FPVec3), JsonWriter::exportAs<FPVec3, _fpVec3Exporter>},
        {typeid(Vec2), JsonWriter::exportAs<Vec2, _vec2Exporter>},
        {typeid(Vec3), JsonWriter::exportAs<Vec3, _vec3Exporter>},
    };
    return exporters;
}

} // namespace

void JsonWriter::setExporter(const std::type_info& type, Exporter exporter) {
    const std::lock_guard lock(exporting);
    exporters()[type] = exporter;
}

bool JsonWriter::exported(const std::type_info& type, const void* content) {
    std::unique_lock lock(exporting);
    const auto found = exporters().find(type);
    const Exporter exporter = found == exporters().end() ? nullptr : found->second;
    lock.unlock();
    if (exporter) exporter(content, *this);
    return exporter != nullptr;
}

void JsonWriter::failForm() { throw CastError("no JSON form for this kind of value"); }

void JsonWriter::boxed(const Box& box) {
    if (!exported(box.type(), box.address()) && !box.write(*this)) failForm();
}

std::string Json::encode(const Value& value) {
    JsonWriter writer;
    writer.value(value);
    return writer.take();
}

} // namespace QuenCore
