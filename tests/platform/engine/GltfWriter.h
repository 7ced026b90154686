// Small glTF files for tests: numbers are added, the rest is written as JSON.
#pragma once

#include "core/Pack.h"

#include <cstring>
#include <string>
#include <vector>

class GltfWriter {
public:
    // Each gives the number of an accessor. `type` is "SCALAR", "VEC3" and so on.
    int floats(const std::string& type, const std::vector<float>& numbers) {
        return add(type, 5126, numbers.data(), numbers.size(), sizeof(float));
    }
    int shorts(const std::string& type, const std::vector<std::uint16_t>& numbers) {
        return add(type, 5123, numbers.data(), numbers.size(), sizeof(std::uint16_t));
    }
    // The number of a buffer view, too.
    int bytes(const QuenCore::Bytes& bytes) { return add("SCALAR", 5121, bytes.data(), bytes.size(), 1); }

    // `rest`: the other top-level members.
    std::string file(const std::string& rest) const {
        if (data_.empty()) return R"({"asset": {"version": "2.0"}, )" + rest + "}";
        return R"({"asset": {"version": "2.0"}, "accessors": [)" + accessors_ + R"(], "bufferViews": [)" + views_ +
               R"(], "buffers": [{"byteLength": )" + std::to_string(data_.size()) +
               R"(, "uri": "data:application/octet-stream;base64,)" + QuenCore::Util::Base64encodeToString(data_) +
               "\"}], " + rest + "}";
    }

private:
    int add(const std::string& type, int component, const void* numbers, size_t count, size_t size) {
        const size_t perElement = type == "SCALAR" ? 1 : type == "MAT4" ? 16 : size_t(type[3] - '0');
        const std::string comma = count_ ? "," : "";
        views_ += comma + R"({"buffer": 0, "byteOffset": )" + std::to_string(data_.size()) + R"(, "byteLength": )" +
                  std::to_string(count * size) + "}";
        accessors_ += comma + R"({"bufferView": )" + std::to_string(count_) + R"(, "componentType": )" +
                      std::to_string(component) + R"(, "count": )" + std::to_string(count / perElement) +
                      R"(, "type": ")" + type + "\"}";
        const auto* bytes = static_cast<const std::uint8_t*>(numbers);
        data_.insert(data_.end(), bytes, bytes + count * size);
        while (data_.size() % 4) data_.push_back(0);
        return count_++;
    }

    QuenCore::Bytes data_;
    std::string accessors_, views_;
    int count_ = 0;
};
