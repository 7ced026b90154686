// Writes JSON text piece by piece, without any white space. Json::encode does it for whole values; use this where there
// is no value to encode, and to tell how a type of your own is written:
//
//   void writeGuid(const SGuid& id, JsonWriter& writer) { writer.value(id.toText()); }
//   JsonWriter::registerExporter<SGuid, writeGuid>();
#pragma once

#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

namespace QuenCore {

class Box;
class Value;

class JsonWriter {
public:
    void beginObject() { begin('{'); }
    void endObject() { end('}'); }
    void beginArray() { begin('['); }
    void endArray() { end(']'); }
    void key(std::string_view name);
    void value(const Value& value);

    // The text so far. The writer is empty then.
    std::string take();

    // How boxed values of this type are written. Registering again replaces it. Lists, text-keyed maps and enumerations
    // need none.
    template<class T, void (*exporter)(const T&, JsonWriter&)>
    static void registerExporter() {
        setExporter(typeid(T), exportAs<T, exporter>);
    }

    using Exporter = void (*)(const void* content, JsonWriter& writer);
    template<class T, void (*exporter)(const T&, JsonWriter&)>
    static void exportAs(const void* content, JsonWriter& writer) {
        exporter(*static_cast<const T*>(content), writer);
    }

    // Writes a content by its type's exporter; false when it has none.
    bool exported(const std::type_info& type, const void* content);
    [[noreturn]] static void failForm();

private:
    static void setExporter(const std::type_info& type, Exporter exporter);

    void begin(char bracket);
    void end(char bracket);
    void separate();
    void boxed(const Box& box);
    void quoted(std::string_view text);
    void escaped(char32_t codePoint);

    // Makes room for so many more characters at `at_`, which is moved by whoever writes them.
    void need(std::size_t count) {
        if (static_cast<std::size_t>(end_ - at_) < count) grow(count);
    }
    void grow(std::size_t count);

    // Not a string: the system can make this one larger without copying it.
    struct Free {
        void operator()(char* memory) const { std::free(memory); }
    };
    std::unique_ptr<char, Free> buffer_;
    char* at_ = nullptr;
    char* end_ = nullptr;
    bool separated_ = true; // false behind a value, where the next one needs a comma
};

} // namespace QuenCore
