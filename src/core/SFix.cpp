#include "core/SFix.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/FixedVector3.h"
#include "core/NumberText.h"

namespace ZOL {

void SFix::failDivision() { throw QuenCore::DivideByZeroError("SFix divided by zero"); }

SFix SFix::Parse(const QuenCore::Value& obj) { return SFix(QuenCore::Convert::toFloat(obj)); }

std::string SFix::ToString() const { return QuenCore::NumberText::general(static_cast<float>(*this)); }

std::string FixedVector2::ToString() const { return "(" + x.ToString() + ", " + y.ToString() + ")"; }

std::string FixedVector3::ToString() const {
    return "(" + x.ToString() + ", " + y.ToString() + ", " + z.ToString() + ")";
}

} // namespace ZOL
