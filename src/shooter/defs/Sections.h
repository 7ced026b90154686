// Reading the sections of the shooter's data files: objects of records by their ids.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/DataError.h"
#include "defs/Reader.h"

#include <memory>
#include <string>

namespace ZOL {

// Calls read(id, value) for each entry, in the data's order. A missing section leaves the line in the log, if there is
// one.
template<class Read>
void eachIn(const ASObject& data, const std::string& section, const char* missing, const Read& read) {
    const Value entries = Json::getSubObject(data, section);
    if (entries.isNull()) {
        if (missing) Log::Error(missing);
        return;
    }
    ZOLCore::at(section, [&] {
        for (const auto& [id, value] : *entries.object())
            ZOLCore::at(id, [&, &id = id, &value = value] { read(std::string(id), value); });
    });
}

// What a record's description can't say, `readMore` reads.
template<class Record>
std::shared_ptr<Record> readRecord(const std::string& id, const ASObject& data) {
    const auto record = std::make_shared<Record>();
    Json::reflectJson(data, *record);
    if constexpr (requires { record->id = id; }) record->id = id;
    if constexpr (requires(const ZOLCore::Reader& reader) { record->readMore(reader); })
        record->readMore(ZOLCore::Reader(data));
    return record;
}

// A table of described records.
template<class Record>
void readSection(const ASObject& data, const std::string& section, const char* missing,
                 ASMap<std::string, std::shared_ptr<const Record>>& table) {
    table.clear();
    eachIn(data, section, missing, [&](const std::string& id, const Value& value) {
        if (value.isNull()) throw NullReferenceError("the record is missing");
        table.put(id, readRecord<Record>(id, *value.object()));
    });
}

} // namespace ZOL
