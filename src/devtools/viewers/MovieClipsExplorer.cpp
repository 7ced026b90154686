/*
 * Keeps a tree of nodes that stand for clips, and draws a frame and a name over the highlighted
 * ones. A node owns its children, points back to its parent with a plain pointer and holds its
 * clip weakly, so a clip that has gone is passed over. While the component is enabled, its panel
 * walks down from the selected node and outlines what is marked.
 */
#include "devtools/viewers/MovieClipsExplorer.h"

#include "core/Strings.h"
#include "platform/engine/Fields.h"

#include <algorithm>

namespace ZOL {

void NodeInfo::AddChild(const Node& child) {
    if (!child) return;
    mChildren.push_back(child);
    child->Parent = this;
}

void NodeInfo::ClearNode() {
    for (const Node& child : mChildren) child->ClearNode();
    mChildren.clear();
}

void NodeInfo::HighlightByName(const std::string& highlightString) {
    // The empty text is ruled out first, since find() would report it at the start of every name.
    highlight = !highlightString.empty() &&
                QuenCore::Strings::toLower(name).find(QuenCore::Strings::toLower(highlightString)) != std::string::npos;
    for (const Node& child : mChildren) child->HighlightByName(highlightString);
}

int NodeInfo::MyIndex() const {
    if (!Parent) return 0;
    const auto& all = Parent->mChildren;
    const auto found = std::ranges::find(all, this, &Node::get);
    return found == all.end() ? -1 : int(found - all.begin());
}

int NodeInfo::LastSiblingsIndex() const { return Parent ? std::max(0, int(Parent->mChildren.size()) - 1) : 0; }

NodeInfo* NodeInfo::PrevSibling() const {
    const int index = MyIndex();
    return Parent && index > 0 ? Parent->mChildren[std::size_t(index - 1)].get() : nullptr;
}

NodeInfo* NodeInfo::NextSibling() const {
    // With three children the last index is 2, so the node at 2 has no next one. The lower bound
    // matters for -1, which would otherwise lead to the first child.
    const int index = MyIndex();
    return Parent && index >= 0 && index < LastSiblingsIndex() ? Parent->mChildren[std::size_t(index + 1)].get()
                                                               : nullptr;
}

NodeInfo* NodeInfo::LastSibling() const { return Parent ? Parent->LastChild() : nullptr; }

// ---- what is drawn

void MovieClipsExplorerUI::visitFields(engine::Fields& fields) { fields("boxColor", boxColor); }

void MovieClipsExplorerUI::onEnabled() {
    _pass = panels::show([this] { draw(); });
}

void MovieClipsExplorerUI::draw() const {
    const std::shared_ptr<NodeInfo> node = selectedNode.lock();
    // Either switch is enough to start the walk; DrawRect() still asks each node for its own mark.
    if (!node || !(highlight || node->highlight)) return;
    // DrawRect() is static and can't see boxColor, so the colour reaches it as the current text
    // colour.
    ImGui::PushStyleColor(ImGuiCol_Text, ImVec4(boxColor.r, boxColor.g, boxColor.b, boxColor.a));
    DrawRect(node.get());
    ImGui::PopStyleColor();
}

void MovieClipsExplorerUI::DrawRect(const NodeInfo* nodeInfo) {
    if (!nodeInfo) return;
    const auto clip = nodeInfo->dispObj.lock();
    if (clip && nodeInfo->highlight) {
        drawRect = {clip->globalX(), clip->globalY(), clip->globalWidth(), clip->globalHeight()};
        const ImVec2 from = panels::onScreen({drawRect.x, drawRect.y});
        const ImVec2 to = panels::onScreen({drawRect.x + drawRect.width, drawRect.y + drawRect.height});
        const ImU32 color = ImGui::GetColorU32(ImGuiCol_Text);
        ImDrawList& above = *ImGui::GetForegroundDrawList();
        above.AddRect(from, to, color, 0, 0, panels::units(4));
        above.AddText({from.x + panels::units(8), from.y + panels::units(6)}, color, nodeInfo->name.c_str());
    }
    // Children are visited even if this node isn't marked or its clip has gone.
    for (const NodeInfo::Node& child : nodeInfo->mChildren) DrawRect(child.get());
}

} // namespace ZOL
