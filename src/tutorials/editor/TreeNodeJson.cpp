#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "tutorials/editor/TutorialTreeNode.h"

namespace ZOL {

namespace {

TutorialTreeNodePtr nodeOf(std::string_view name, const Value& value) {
    const auto node = std::make_shared<TutorialTreeNode>();
    node->name = name;
    node->nodeType = TutorialTreeNode::NodeJSONType::Object;
    if (value.isObject()) node->AddChildObject(*value.object());
    return node;
}

} // namespace

std::string TutorialTreeNode::nextId() {
    static std::int64_t lastItemId = -1;
    return "Item" + std::to_string(++lastItemId);
}

// ---- reading

std::vector<TutorialTreeNodePtr> TutorialTreeNode::GetNodesFromASObject(const ASObject& json) {
    std::vector<TutorialTreeNodePtr> nodes;
    for (const auto& [key, value] : json) nodes.push_back(nodeOf(key, value));
    return nodes;
}

TutorialTreeNodePtr TutorialTreeNode::GetNodeFromASObject(const ASObject& json) {
    for (const auto& [key, value] : json) return nodeOf(key, value);
    return nullptr;
}

void TutorialTreeNode::AddChildObject(const ASObject& members) {
    for (const auto& [key, value] : members) {
        if (value.isNull()) throw FormatError("\"" + std::string(key) + "\" is null: leave it out");
        if (value.isArray()) {
            const auto child = std::make_shared<TutorialTreeNode>();
            child->name = key;
            child->nodeType = NodeJSONType::Array;
            child->AddChildArray(*value.array());
            AddChild(child);
        } else if (value.isObject()) {
            AddChild(nodeOf(key, value));
        } else {
            properties.push_back({std::string(key), value});
        }
    }
}

void TutorialTreeNode::AddChildArray(const ASArray& elements) {
    for (const Value& element : elements) {
        if (element.isObject()) {
            const TutorialTreeNodePtr child = nodeOf(nextId(), element);
            child->nodeType = NodeJSONType::None;
            AddChild(child);
        } else {
            properties.push_back({{}, element});
        }
    }
}

// ---- writing

std::string TutorialTreeNode::GetJSONFromTreeList(const std::vector<TutorialTreeNodePtr>& list) {
    const ObjectRef json = ASObject::make();
    for (const TutorialTreeNodePtr& node : list) json->add(node->name, node->ToAsObject());
    return Json::encode(json);
}

ObjectRef TutorialTreeNode::ToAsObject() const {
    const ObjectRef json = ASObject::make();
    for (const TreeProperty& property : properties) {
        if (!property.key) continue;
        const Value* value = find(*property.key);
        if (value->isNull()) continue;
        if (json->hasOwnProperty(*property.key))
            Log::WarnFormat("{0} is already present in current dict.", *property.key);
        json->put(*property.key, *value);
    }
    for (const TutorialTreeNodePtr& child : children)
        json->put(child->name,
                  child->nodeType == NodeJSONType::Array ? Value(child->ToAsArray()) : Value(child->ToAsObject()));
    return json;
}

ArrayRef TutorialTreeNode::ToAsArray() const {
    const ArrayRef json = ASArray::make();
    for (const TreeProperty& property : properties) {
        if (property.key)
            json->push(ASObject::make({{*property.key, *find(*property.key)}}));
        else
            json->push(property.value);
    }
    for (const TutorialTreeNodePtr& child : children)
        json->push(child->nodeType == NodeJSONType::Array ? Value(child->ToAsArray()) : Value(child->ToAsObject()));
    return json;
}

} // namespace ZOL
