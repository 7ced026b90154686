#include "localserver/Lookalikes.h"

#include "core/Strings.h"

#include <map>
#include <memory>

#include <unicode/normalizer2.h>
#include <unicode/uscript.h>
#include <unicode/uspoof.h>

namespace localserver {

namespace {

struct Look {
    std::string written, inCapitals;
};

// A letter is shown as the one that stands for all that look like it.
void append(std::string& look, UChar32 letter) {
    UErrorCode error = U_ZERO_ERROR;
    static const std::unique_ptr<USpoofChecker, decltype(&uspoof_close)> known(uspoof_open(&error), uspoof_close);
    icu::UnicodeString shown(letter);
    // Nobody takes "Joe1" for "Joel" or "Erna" for "Ema".
    const bool isPlain = (letter >= '0' && letter <= '9') || letter == 'm';
    if (!isPlain) uspoof_getSkeletonUnicodeString(known.get(), 0, icu::UnicodeString(letter), shown, &error);
    shown.toUTF8String(look);
}

// Those that any letter may have, and old ones.
bool isMark(UChar32 letter) {
    UErrorCode error = U_ZERO_ERROR;
    const UScriptCode script = uscript_getScript(letter, &error);
    return script == USCRIPT_INHERITED || (script == USCRIPT_CYRILLIC && (U_GET_GC_MASK(letter) & U_GC_M_MASK) != 0);
}

// Without marks that make no other letter: fonts lay them where they can't be seen, as a horn on an "l".
icu::UnicodeString lettersOf(std::string_view name) {
    // By their looks in the game's fonts, not by their meaning: a sigma and others.
    static const std::map<UChar32, char> drawnAs{{0x3F2, 'c'}, {0x3F9, 'C'}, {0x237, 'j'}, {0x138, 'k'}, {0x4CF, 'l'}};
    UErrorCode error = U_ZERO_ERROR;
    const icu::UnicodeString written = icu::Normalizer2::getNFCInstance(error)->normalize(
        icu::UnicodeString::fromUTF8({name.data(), std::int32_t(name.size())}), error);
    icu::UnicodeString letters;
    for (std::int32_t i = 0; i < written.length(); i = written.moveIndex32(i, 1)) {
        const UChar32 letter = written.char32At(i);
        const auto drawn = drawnAs.find(letter);
        if (!isMark(letter)) letters += drawn == drawnAs.end() ? letter : UChar32(drawn->second);
    }
    return icu::Normalizer2::getNFKDInstance(error)->normalize(letters, error);
}

Look lookOf(std::string_view name) {
    const icu::UnicodeString letters = lettersOf(name);
    Look look;
    for (std::int32_t i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
        append(look.written, letters.char32At(i));
        append(look.inCapitals, u_toupper(letters.char32At(i)));
    }
    // Whoever takes an "I" for an "l" also takes "pauI" for Paul. But "Ian" isn't "Lan", and among capitals an "l" is
    // an "I", a "b" a Cyrillic one: whoever has no other small letters is read as he has written it.
    if (look.written.find_first_of("acdefghijkmnopqrstuvwxyz") != std::string::npos)
        for (char& c : look.written)
            if (c >= 'A' && c <= 'Z' && c != 'L') c |= 0x20;
    return look;
}

} // namespace

Lookalikes::Lookalikes(Database& database, std::string table) : database_(database), table_(std::move(table)) {
    // Looks by other rules than these need a table of another name: so everybody's are found anew, once; also after a
    // former version has run again, which keeps only its own.
    if (!run("SELECT 1 FROM sqlite_master WHERE name IN ('@Look', '@Shown', '@Drawn')").empty())
        for (const char* table : {"Read", "Look", "Shown", "Drawn"}) run(std::string("DROP TABLE IF EXISTS @") + table);
    run("CREATE TABLE IF NOT EXISTS @Read (id TEXT PRIMARY KEY, written TEXT, inCapitals TEXT) WITHOUT ROWID");
    run("CREATE INDEX IF NOT EXISTS @Read_written ON @Read(written)");
    run("CREATE INDEX IF NOT EXISTS @Read_inCapitals ON @Read(inCapitals)");
    run("DELETE FROM @Read WHERE id NOT IN (SELECT id FROM @)");
    const auto unknown = run("SELECT id, name FROM @ WHERE id NOT IN (SELECT id FROM @Read)");
    if (unknown.empty()) return;
    database_.savepoint([&] {
        for (const Database::Row& row : unknown) keep(*row[0], *row[1]);
    });
}

bool Lookalikes::isTaken(std::string_view name, std::string_view id) {
    const Look look = lookOf(name);
    // Whoever has looked like another one all along may still change his capitals.
    return !run("SELECT 1 FROM @Read WHERE (written IN (?1, ?2) OR inCapitals IN (?1, ?2)) AND id <> ?3 AND "
                "inCapitals IS NOT (SELECT inCapitals FROM @Read WHERE id = ?3) LIMIT 1",
                {look.written, look.inCapitals, id})
                .empty();
}

void Lookalikes::keep(std::string_view id, std::string_view name) {
    const Look look = lookOf(name);
    run("INSERT OR REPLACE INTO @Read VALUES (?, ?, ?)", {id, look.written, look.inCapitals});
}

std::vector<Database::Row> Lookalikes::run(std::string sql, const std::vector<std::string_view>& parameters) {
    return database_.run(QuenCore::Strings::replaceAll(sql, "@", table_).c_str(), parameters);
}

} // namespace localserver
