/*
 * Draws the properties of a node as lines with fields and gives back what was typed. linesOf fills
 * up a copy of the node from its layout, and NewProperty picks the field for each property by the
 * layout, or else by the value. Each line keeps what it was made of in original and edits a buffer
 * of its own. draw sets isValueEdited, and by that flag GetPropertyData takes either editedValue
 * or untouchedValue.
 */
#include "tutorials/editor/TutorialTreeProperty.h"

#include "core/Convert.h"
#include "core/Json.h"
#include "core/NumberText.h"
#include "core/Utf.h"
#include "platform/panels/Panels.h"
#include "tutorials/editor/CustomDropdown.h"

#include <imgui_stdlib.h>

#include <algorithm>
#include <cmath>

namespace ZOL {

namespace {

using Layouts = TutorialEditorLayouts;
using Kind = Layouts::PropertyKitpartType;

// Files hold no infinite numbers: they would be null there.
std::optional<float> numberIn(const std::string& text) {
    const auto number = NumberText::tryParse<float>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}

std::optional<float> numberOf(const Value& value) { return value.isNull() ? std::nullopt : numberIn(value.ToString()); }

// No text is no value: the property is left out of the file then.
Value orNone(const std::string& text) { return text.empty() ? Value() : Value(text); }

class TutorialTreeStringProperty final : public TutorialTreeProperty {
public:
    TutorialTreeStringProperty(const TreeProperty& entry, const Layouts::LayoutData* layout, bool isLong)
        : TutorialTreeProperty(entry, layout), _isLong(isLong),
          _text(entry.value.isArray() ? Json::encode(entry.value) : entry.value.ToString()) {}

    // The field doesn't break lines.
    void drawBelow() const override {
        // _isCut comes from the last drawValue, so this belongs behind draw. The "%s" keeps
        // percent signs in the text from being read as formats.
        if (!_isCut) return;
        ImGui::PushTextWrapPos();
        ImGui::TextDisabled("%s", _text.c_str());
        ImGui::PopTextWrapPos();
    }

private:
    // An emptied array element stays as empty text; only under a key does empty become null.
    Value editedValue() const override { return original.key ? orNone(_text) : Value(_text); }
    // A number without a key comes back as text even if nobody touched it: 5 as "5".
    Value untouchedValue() const override {
        return !original.key && original.value.isNumber() ? Value(_text) : original.value;
    }

    bool drawValue(const char* label, float width) override {
        // An array in an array can be looked at.
        const int flags = original.value.isArray() ? ImGuiInputTextFlags_ReadOnly : 0;
        // A read-only field reports no edits, so an array is given back as it was and not as the
        // JSON text shown.
        const bool isEdited =
            _isLong ? ImGui::InputTextMultiline(label, &_text, {width, ImGui::GetTextLineHeight() * 3.2f}, flags)
                    : ImGui::InputText(label, &_text, flags);
        panels::nameLast(KeyText.c_str());
        // The padding on both sides takes room from the text: in a field 200 wide with a padding
        // of 4, text wider than 192 is cut.
        _isCut = ImGui::CalcTextSize(_text.c_str()).x > width - 2 * ImGui::GetStyle().FramePadding.x;
        return isEdited;
    }

    const bool _isLong;
    std::string _text;
    bool _isCut = false;
};

class TutorialTreeNumberProperty final : public TutorialTreeProperty {
public:
    TutorialTreeNumberProperty(const TreeProperty& entry, const Layouts::LayoutData* layout)
        : TutorialTreeProperty(entry, layout) {
        if (const auto number = numberOf(entry.value)) _text = NumberText::general(*number);
    }

private:
    // What is no number doesn't count.
    Value editedValue() const override {
        if (_text.empty()) return {};
        // While just "-" is typed, this gives back the value that the line began with, not the
        // last good number typed.
        const auto number = numberIn(_text);
        return number ? Value(*number) : original.value;
    }
    // Large whole numbers would lose their last digits.
    Value untouchedValue() const override {
        // 16777217 is 16777216 as a float, so the two differ as doubles and the original stays;
        // 0.5 is the same in both and comes back as a float.
        const auto number = numberOf(original.value);
        return number && double(*number) == Convert::toDouble(original.value) ? Value(*number) : original.value;
    }

    bool drawValue(const char* label, float) override {
        const bool isEdited = ImGui::InputText(label, &_text, ImGuiInputTextFlags_CharsScientific);
        panels::nameLast(KeyText.c_str());
        return isEdited;
    }

    std::string _text;
};

class TutorialTreeToggleProperty final : public TutorialTreeProperty {
public:
    TutorialTreeToggleProperty(const TreeProperty& entry, const Layouts::LayoutData* layout)
        : TutorialTreeProperty(entry, layout), _isOn(entry.value == Value(true)) {}

private:
    Value editedValue() const override { return _isOn; }
    // A missing value looks like an unticked box, so null becomes a real false here.
    Value untouchedValue() const override { return original.value.isNull() ? Value(false) : original.value; }

    bool drawValue(const char* label, float) override {
        const bool isEdited = ImGui::Checkbox(label, &_isOn);
        panels::nameLast(KeyText.c_str());
        return isEdited;
    }

    bool _isOn;
};

class TutorialTreeDropdownProperty final : public TutorialTreeProperty {
public:
    // layout must not be null: NewProperty gets this kind from layout data alone, since kindFor
    // never names it.
    TutorialTreeDropdownProperty(const TreeProperty& entry, const Layouts::LayoutData* layout)
        : TutorialTreeProperty(entry, layout) {
        ValueDropdown.options = Layouts::choices(layout->DropdownType);
        // The caption keeps the text of the file even if it isn't among the options, and
        // editedValue gives back the caption, not the place.
        ValueDropdown.caption = entry.value.ToString();
        ValueDropdown.value = ValueDropdown.placeOf(ValueDropdown.caption);
    }

    const std::string* chosenCharacter() const override {
        return layoutData->DropdownType == Layouts::DropdownDataType::KavelCharacters ? &ValueDropdown.caption
                                                                                      : nullptr;
    }

    // The animation stays if the character has it. One that the file names stays until another character is chosen.
    void followCharacter(const std::string& character, bool isNew) override {
        if (layoutData->DropdownType != Layouts::DropdownDataType::KavelAnimations) return;
        ValueDropdown.options = Layouts::animationsOf(character);
        ValueDropdown.value = ValueDropdown.placeOf(ValueDropdown.caption);
        // With a new character, "wave" stays if the options hold it. Else the first option is
        // selected and marked as edited, so that GetPropertyData gives it back. With isNew false,
        // just the options and the place change.
        if (!isNew || ValueDropdown.value >= 0 || character.empty()) return;
        ValueDropdown.select(0);
        isValueEdited = true;
    }

private:
    Value editedValue() const override { return orNone(ValueDropdown.caption); }
    bool drawValue(const char*, float) override { return ValueDropdown.draw(KeyText.c_str()); }

    CustomDropdown ValueDropdown;
};

Kind kindFor(const Value& value) {
    constexpr std::size_t kLongText = 51;
    // Text is asked for first: numberOf would take "12" for a number, and the field would then
    // give it back as one. 50 characters still get a single line, 51 the tall field.
    if (value.isText()) return Utf::length(value.text()) < kLongText ? Kind::Standard : Kind::BigText;
    if (value.kind() == Value::Kind::Bool) return Kind::Toggle;
    return numberOf(value) ? Kind::Number : Kind::Standard;
}

} // namespace

// KeyText reads original and not entry, which has been moved from by then; original is declared
// first and so is ready.
TutorialTreeProperty::TutorialTreeProperty(TreeProperty entry, const Layouts::LayoutData* layout)
    : original(std::move(entry)), layoutData(layout), KeyText(original.key.value_or("")), _id([] {
          static int last = 0;
          return ++last;
      }()) {}

std::vector<std::unique_ptr<TutorialTreeProperty>> TutorialTreeProperty::linesOf(const TutorialTreeNode& node) {
    TutorialTreeNode whole = node; // looking at a node doesn't change it
    whole.ConsolidateLayoutProperties();
    std::vector<std::unique_ptr<TutorialTreeProperty>> lines;
    for (const TreeProperty& property : whole.properties)
        if (whole.isShown(property)) lines.push_back(NewProperty(property, whole.layoutType));
    return lines;
}

std::unique_ptr<TutorialTreeProperty> TutorialTreeProperty::NewProperty(const TreeProperty& entry, int layoutType) {
    const Layouts::LayoutData* data = nullptr;
    if (const Layouts::Layout* layout = Layouts::LayoutDataForType(layoutType)) {
        const auto found = std::ranges::find_if(
            *layout, [&entry](const Layouts::LayoutData& member) { return entry.key == member.DefaultKey; });
        if (found != layout->end()) data = &*found;
    }
    // An element has no key and thus equals no DefaultKey: it gets a text field, whatever its
    // value.
    const Kind kind = data ? data->Type : entry.key ? kindFor(entry.value) : Kind::Standard;
    switch (kind) {
    case Kind::DropDown: return std::make_unique<TutorialTreeDropdownProperty>(entry, data);
    case Kind::Toggle: return std::make_unique<TutorialTreeToggleProperty>(entry, data);
    case Kind::Number: return std::make_unique<TutorialTreeNumberProperty>(entry, data);
    default: return std::make_unique<TutorialTreeStringProperty>(entry, data, kind == Kind::BigText);
    }
}

bool TutorialTreeProperty::isOf(const TutorialTreeNode& node) const {
    return isValueEdited || !layoutData || node.PropertiesContainKey(KeyText);
}

TreeProperty TutorialTreeProperty::GetPropertyData() const {
    return {original.key ? std::optional(KeyText) : std::nullopt, isValueEdited ? editedValue() : untouchedValue()};
}

// What was changed stands out, until another node is chosen.
static void pushText(bool isEdited) {
    // A colour is pushed in both cases, so that each call is matched by one PopStyleColor.
    ImGui::PushStyleColor(ImGuiCol_Text, ImGui::GetStyleColorVec4(isEdited ? ImGuiCol_CheckMark : ImGuiCol_Text));
}

bool TutorialTreeProperty::draw(float width) {
    // Of a width of 300 a key takes 144 with layout data and 114 without; the value gets the other
    // 156 or 186, and all 300 if there is no key.
    const float keyWidth = original.key ? width * (layoutData ? 0.48f : 0.38f) : 0;
    ImGui::PushID(_id);
    bool isEdited = false;
    if (original.key) {
        ImGui::SetNextItemWidth(keyWidth - ImGui::GetStyle().ItemSpacing.x);
        ImGui::AlignTextToFramePadding();
        if (layoutData) {
            ImGui::TextUnformatted(KeyText.c_str());
        } else {
            // A changed key makes draw return true but leaves isValueEdited alone, so the value
            // under the new key is still the untouched one.
            pushText(KeyText != original.key);
            isEdited = ImGui::InputText("##key", &KeyText);
            ImGui::PopStyleColor();
            panels::nameLast(("key of " + KeyText).c_str());
        }
        ImGui::SameLine(ImGui::GetCursorStartPos().x + keyWidth);
    }
    ImGui::SetNextItemWidth(width - keyWidth);
    pushText(isValueEdited);
    if (drawValue("##value", width - keyWidth)) isEdited = isValueEdited = true;
    ImGui::PopStyleColor();
    ImGui::PopID();
    return isEdited;
}

} // namespace ZOL
