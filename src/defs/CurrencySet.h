// Every price, balance and reward is an amount of one or more of 18 currencies.
#pragma once

#include "core/Namespaces.h"
#include "core/Reflected.h"
#include "core/Value.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

// In the order of their numbers; a name is also the currency's key in JSON. ca: card battles, s: shooter, c: city;
// E: against the computer, P: against players. Energies regenerate up to their Max.
#define ZOL_CURRENCIES(X)                                                                                              \
    X(hardC)                                                                                                           \
    X(softC)                                                                                                           \
    X(caSoftC)                                                                                                         \
    X(caEEnergy)                                                                                                       \
    X(caETicket)                                                                                                       \
    X(caPEnergy)                                                                                                       \
    X(caPTicket)                                                                                                       \
    X(sSoftC)                                                                                                          \
    X(sEEnergy)                                                                                                        \
    X(sETicket)                                                                                                        \
    X(sPEnergy)                                                                                                        \
    X(sPTicket)                                                                                                        \
    X(cSoftC)                                                                                                          \
    X(caEEnergyMax)                                                                                                    \
    X(caPEnergyMax)                                                                                                    \
    X(sEEnergyMax)                                                                                                     \
    X(sPEnergyMax)                                                                                                     \
    X(teamXP)

namespace ZOLCore {

// A plain value. All arithmetic wraps.
class CurrencySet {
public:
#define ZOL_ENUMERATOR(name) name,
    enum class CurrencyType : std::int32_t { ZOL_CURRENCIES(ZOL_ENUMERATOR) Count };
#undef ZOL_ENUMERATOR
    static constexpr std::size_t kCount = static_cast<std::size_t>(CurrencyType::Count);
    static const std::array<const char*, kCount> cursName;

    struct Currency {
        std::int64_t val = 0;
        CurrencyType type = CurrencyType::hardC;

        std::string ToString() const { return std::to_string(val); }
    };

    CurrencySet();

    Currency getCurrency(CurrencyType type) const { return curs.at(index(type)); }
    void setCurrency(CurrencyType type, std::int64_t value) { curs.at(index(type)).val = value; }
    void addCurrency(CurrencyType type, std::int64_t amount) { curs.at(index(type)).val += amount; }
#define ZOL_ACCESSOR(name)                                                                                             \
    Currency name() const { return getCurrency(CurrencyType::name); }
    ZOL_CURRENCIES(ZOL_ACCESSOR)
#undef ZOL_ACCESSOR

    // For a type that is none: no hardC, and no name.
    Currency fromCurrencyType(CurrencyType type) const;
    static std::string_view getCurrencyTypeName(CurrencyType type);
    // Count when there is no such currency.
    static CurrencyType typeOfName(std::string_view name);

    // Currencies that the object doesn't name become 0; null changes nothing.
    static CurrencySet createFromObject(const ASObject* object, CurrencySet target = {});
    static ObjectRef toDataObject(const CurrencySet& set);
    ObjectRef toASObject() const { return toDataObject(*this); }
    void reflectJson(const ASObject& object) { *this = createFromObject(&object); }
    CurrencySet& reflectObject(const ASObject* object) { return *this = createFromObject(object, *this); }

    static CurrencySet clone(const CurrencySet& set) { return set; }
    static CurrencySet add(const CurrencySet& lhs, const CurrencySet& rhs);
    static CurrencySet subtract(const CurrencySet& lhs, const CurrencySet& rhs);
    // Through single precision, truncated.
    static CurrencySet multiply(const CurrencySet& set, float factor);
    static CurrencySet multiply(const CurrencySet& set, std::int64_t factor);
    static bool equals(const CurrencySet& lhs, const CurrencySet& rhs);
    static bool isZero(const CurrencySet& set);
    bool isNotZero() const { return !isZero(*this); }
    static bool anyLessThanZero(const CurrencySet& set);
    static CurrencySet zeroNegative(const CurrencySet& set);
    // What doesn't fit when `added` joins `base`.
    static CurrencySet calcCurrencyOverflow(const CurrencySet& added, const CurrencySet& base,
                                            const CurrencySet& capacity);
    // The largest amount; of equal ones the lower type.
    Currency getMainCost(bool excludeTeamXP) const;
    // The balance that limits an energy; −1 with an error in the log for any other type.
    static std::int64_t getEnergyMax(CurrencyType energyType, const CurrencySet& balances);
    std::string ToString() const;

    std::array<Currency, kCount> curs; // entry i has type i

    REFLECTED(CurrencySet);

private:
    static std::size_t index(CurrencyType type) { return static_cast<std::size_t>(type); }
};

} // namespace ZOLCore
