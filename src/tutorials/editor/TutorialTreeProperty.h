// A line of the property panel: it shows one property of a node, and gives it back as it was edited.
#pragma once

#include "tutorials/editor/TutorialEditorLayouts.h"
#include "tutorials/editor/TutorialTreeNode.h"

#include <memory>
#include <string>

namespace ZOL {

class TutorialTreeProperty {
public:
    // Each property that nodes of this kind show, whether this one has it or not.
    static std::vector<std::unique_ptr<TutorialTreeProperty>> linesOf(const TutorialTreeNode& node);
    static std::unique_ptr<TutorialTreeProperty> NewProperty(const TreeProperty& entry, int layoutType);
    virtual ~TutorialTreeProperty() = default;

    // What the node lacks and nobody has edited stays out of it: the game then does something else than the line shows.
    bool isOf(const TutorialTreeNode& node) const;
    TreeProperty GetPropertyData() const;
    bool draw(float width);           // whether it was changed
    virtual void drawBelow() const {} // what its field can't show whole

    // Characters have animations of their own to choose from: lines tell which is chosen, others follow.
    virtual const std::string* chosenCharacter() const { return nullptr; }
    virtual void followCharacter(const std::string& /*character*/, bool /*isNew*/) {}

protected:
    using Layouts = TutorialEditorLayouts;

    TutorialTreeProperty(TreeProperty entry, const Layouts::LayoutData* layout);
    virtual Value editedValue() const = 0;
    // What it gives back when nobody has touched it: by and large what it was made of.
    virtual Value untouchedValue() const { return original.value; }
    virtual bool drawValue(const char* label, float width) = 0;

    const TreeProperty original;
    const Layouts::LayoutData* const layoutData; // null: its key can be edited too
    std::string KeyText;
    bool isValueEdited = false;

private:
    const int _id; // of its fields: what is typed into one never reaches a later one
};

} // namespace ZOL
