/*
 * Draws a window with tabs for objects, light and clips, and applies each edit directly to the
 * running scene. Loading creates a helper object that carries the light editor and the clip
 * outliner, and hands draw() to the panels; from then on each pass draws the open tab and reads
 * the scene's current values. The chosen object, the search texts and the clip tree are what lasts
 * between passes. onDestroy() takes back the panel, the helper and the global shader state.
 */
#include "devtools/viewers/SceneToolsScreen.h"

#include "core/Strings.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/movie/StageHost.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"

namespace ZOL {

using namespace engine;

SCREEN_TYPE(SceneToolsScreen);

namespace {

// Scripts find what was drawn last by its label.
bool named(const char* label, bool result) {
    // This has to follow its widget directly, because it labels the last one drawn. As the widget
    // is an argument, it is drawn before this body runs, and its result is passed through.
    panels::nameLast(label);
    return result;
}

bool button(const char* label) { return named(label, ImGui::Button(label)); }
bool check(const char* label, bool& value) { return named(label, ImGui::Checkbox(label, &value)); }
bool drag(const char* label, float& value, float speed = 0.02f) {
    return named(label, ImGui::DragFloat(label, &value, speed));
}
// ImGui writes through the address of x, so this relies on x and y lying next to each other as
// floats; the overloads for Vector3 and Color rely on the same.
bool drag(const char* label, Vector2& value) { return named(label, ImGui::DragFloat2(label, &value.x, 0.02f)); }
bool drag(const char* label, Vector3& value, float speed = 0.02f) {
    return named(label, ImGui::DragFloat3(label, &value.x, speed));
}
bool pick(const char* label, Color& value) {
    return named(label, ImGui::ColorEdit4(label, &value.r, ImGuiColorEditFlags_Float));
}

} // namespace

void SceneToolsScreen::onMovieLoaded() {
    registerSceneScripts();
    _tools = SceneObject::create("Scene tools");
    _tools->add<CharacterLightEditor>();
    _tools->add<MovieClipsExplorerUI>();
    _window = panels::show([this] { draw(); });
}

void SceneToolsScreen::onDestroy() {
    BaseScreen::onDestroy();
    // The panel's callback uses this screen, so it goes before the things that it draws.
    _window = nullptr;
    // Keywords and numbers are global and would outlast the editor that set them. A fog range from
    // 0 to 0 is also what the editor sends while its fog is off.
    for (const char* keyword : {"TEST_LIGHT", "TEST_AMBIENT", "TEST_FOG"}) Globals::setKeyword(keyword, false);
    for (const char* range : {"_fogStart", "_fogEnd"}) Globals::setNumber(range, 0);
    if (_tools) _tools->destroy();
}

void SceneToolsScreen::draw() {
    using panels::units;
    ImGui::SetNextWindowPos({units(20), units(1000)}, ImGuiCond_FirstUseEver);
    ImGui::SetNextWindowSize({units(1040), units(900)}, ImGuiCond_FirstUseEver);
    // The tab bar is begun only if the window shows its content. EndTabBar() belongs to a
    // successful begin, whereas End() is due in either case.
    if (ImGui::Begin("Scene", &_isOpen) && ImGui::BeginTabBar("parts")) {
        const std::pair<const char*, void (SceneToolsScreen::*)()> parts[] = {
            {"Objects", &SceneToolsScreen::showObjects},
            {"Light", &SceneToolsScreen::showLight},
            {"Clips", &SceneToolsScreen::showClips}};
        for (const auto& [name, show] : parts) {
            // The tab gets its label even when it is closed, so that scripts can find it and
            // switch to it.
            const bool isShown = named(name, ImGui::BeginTabItem(name));
            if (!isShown) continue;
            (this->*show)();
            ImGui::EndTabItem();
        }
        ImGui::EndTabBar();
    }
    ImGui::End();
    // Closing waits until End(), so that ImGui's begins and ends stay paired.
    if (!_isOpen) destroyScreen();
}

// ---- objects

void SceneToolsScreen::showObjects() {
    ImGui::SetNextItemWidth(-1);
    named("search", ImGui::InputTextWithHint("##search", "Search", _searched, sizeof _searched));
    const float rest = ImGui::GetContentRegionAvail().y;
    // Height 0 takes all that is left; once an object is chosen, the tree gets 45 percent, for
    // example 360 of 800, and the details get the rest.
    if (ImGui::BeginChild("tree", {0, _chosen ? rest * 0.45f : 0}, true))
        for (SceneObject* object : std::vector(Scene::roots())) showObject(*object);
    ImGui::EndChild();
    if (!_chosen) return;
    if (ImGui::BeginChild("chosen")) showChosen(*_chosen);
    ImGui::EndChild();
}

// An object also counts as found when something below it matches, which keeps the way to a match
// visible: "lamp" finds "Room" if that holds "Lamp 2". An empty search matches everything.
bool SceneToolsScreen::isFound(const SceneObject& object) const {
    return Strings::toLower(object.name).find(Strings::toLower(_searched)) != std::string::npos ||
           std::ranges::any_of(object.children(), [this](const SceneObject* child) { return isFound(*child); });
}

void SceneToolsScreen::showObject(SceneObject& object) {
    const bool isSearching = _searched[0] != '\0';
    if (isSearching && !isFound(object)) return;
    int flags = ImGuiTreeNodeFlags_OpenOnArrow | ImGuiTreeNodeFlags_SpanAvailWidth | ImGuiTreeNodeFlags_FramePadding;
    if (object.childCount() == 0) flags |= ImGuiTreeNodeFlags_Leaf;
    if (&object == _chosen.get()) flags |= ImGuiTreeNodeFlags_Selected;
    // Opened by force in each pass, since a match could otherwise be hidden in a closed branch.
    if (isSearching) ImGui::SetNextItemOpen(true);
    ImGui::PushStyleColor(ImGuiCol_Text,
                          ImGui::GetStyleColorVec4(object.isActive() ? ImGuiCol_Text : ImGuiCol_TextDisabled));
    // The address serves as ImGui's ID, so objects with the same name stay separate.
    const bool isOpen = named(object.name.c_str(), ImGui::TreeNodeEx(&object, flags, "%s", object.name.c_str()));
    // Taken off before the children are drawn: they read the current text colour, and active ones
    // would otherwise inherit the grey of an inactive parent.
    ImGui::PopStyleColor();
    // A click on the arrow only opens or closes the branch; elsewhere on the row it chooses the
    // object.
    if (ImGui::IsItemClicked() && !ImGui::IsItemToggledOpen()) _chosen = &object;
    if (!isOpen) return;
    for (SceneObject* child : std::vector(object.children())) showObject(*child);
    ImGui::TreePop();
}

void SceneToolsScreen::showChosen(SceneObject& object) {
    bool isActive = object.isActive();
    if (check("Active", isActive)) object.setActive(isActive);
    ImGui::SameLine();
    ImGui::TextDisabled("%s, layer %d", object.name.c_str(), object.layer);
    // These are copies, written back only after an edit, so an untouched rotation isn't converted
    // to angles and back in every pass.
    Vector3 place = object.localPosition(), angles = object.localRotation().toEuler(), scale = object.localScale();
    if (drag("Position", place)) object.setLocalPosition(place);
    if (drag("Rotation", angles, 0.5f)) object.setLocalRotation(Quaternion::euler(angles));
    if (drag("Scale", scale)) object.setLocalScale(scale);
    for (Component* component : std::vector(object.components())) {
        // Several components can show the same label, such as "Colour"; the pushed ID keeps their
        // widgets apart.
        ImGui::PushID(component);
        showComponent(*component);
        ImGui::PopID();
    }
    // Comes last because its "Remove" destroys the object that the lines above read.
    showTools(object);
}

void SceneToolsScreen::showComponent(Component& component) {
    bool isEnabled = component.isEnabled();
    if (check(component.type().name.c_str(), isEnabled)) component.setEnabled(isEnabled);
    if (auto* light = dynamic_cast<Light*>(&component)) {
        pick("Colour", light->color);
        drag("Intensity", light->intensity);
    } else if (auto* renderer = dynamic_cast<Renderer*>(&component)) {
        Material* material = renderer->material();
        if (!material || !material->has(Property::Color)) return;
        Color color = material->mainColor();
        // ownMaterial() is asked for only after an edit; merely looking at the object goes through
        // material().
        if (pick("Colour", color)) renderer->ownMaterial()->setMainColor(color);
    } else if (auto* camera = dynamic_cast<simpleFPSCamera*>(&component)) {
        drag("Sensitivity", camera->sensitivity);
        drag("Speed", camera->speed);
    } else if (const auto* uvs = dynamic_cast<CheckUVs*>(&component)) {
        ImGui::Text("%.3f, %.3f to %.3f, %.3f: %s", double(uvs->minUV.x), double(uvs->minUV.y), double(uvs->maxUV.x),
                    double(uvs->maxUV.y), uvs->hasInvalidUVs ? "beyond the picture" : "inside the picture");
    }
}

void SceneToolsScreen::showTools(SceneObject& object) {
    // The button stands last in the condition because calling it draws it: it appears only on a
    // camera that can't fly yet.
    if (!object.get<simpleFPSCamera>() && object.get<Camera>() && button("Fly with it")) {
        // simpleFPSCamera moves its parent and does nothing without one, so a root camera gets a
        // rig at its own position. An existing parent serves as the rig, and whatever else hangs
        // on it flies along.
        if (!object.parent()) {
            SceneObject* rig = SceneObject::create("Rig");
            rig->setPosition(object.position());
            object.setParent(rig);
        }
        object.add<simpleFPSCamera>();
    }
    if (!object.get<CheckUVs>() && object.get<MeshHolder>() && button("Check its texture")) object.add<CheckUVs>();
    if (auto* effect = object.get<ParticleSystem>(); effect && button("Play")) {
        effect->clear();
        effect->play();
    }
    // The copy is put under the same parent and becomes the chosen object.
    if (button("Copy")) _chosen = Scene::instantiate(&object, object.parent());
    ImGui::SameLine();
    if (button("Remove")) object.destroy();
}

// ---- light

void SceneToolsScreen::showLight() {
    auto* light = _tools ? _tools->get<CharacterLightEditor>() : nullptr;
    if (!light) return; // the game has started over
    check("Second light on figures", light->enableSecondDirectionalLight);
    drag("Its share", light->_dirLight2bias);
    // Offered only while the switch is on and no such lamp is found. The name has to match the one
    // that CharacterLightEditor looks for.
    if (light->enableSecondDirectionalLight && !Scene::find("DirLight2_DoNotEnable") && button("Make that light")) {
        SceneObject* lamp = SceneObject::create("DirLight2_DoNotEnable");
        lamp->setLocalRotation(Quaternion::euler(20, 60, 0));
        lamp->add<Light>()->mask = 0; // only its direction and colour count
        _chosen = lamp;
    }
    ImGui::Separator();
    check("Other ambient light", light->enableCustomAmbient);
    drag("Times", light->_customAmbientMult);
    ImGui::Separator();
    check("Other fog", light->enableCustomFog);
    drag("From", light->_fogStart, 0.5f);
    drag("To", light->_fogEnd, 0.5f);
    pick("Fog's colour", light->_fogColor);
}

// ---- clips of the screens

void SceneToolsScreen::findClips() {
    // A named std::function rather than auto, because the lambda calls itself for the clips
    // inside.
    const std::function<NodeInfo::Node(const std::shared_ptr<movie::DisplayContainer>&)> take = [&](const auto& clip) {
        const auto node = std::make_shared<NodeInfo>(clip->name.text().empty() ? "~~No Name~~" : clip->name.text());
        node->dispObj = clip;
        if (const auto* symbol = dynamic_cast<const movie::MovieClip*>(clip.get())) node->swfPath = symbol->fileName();
        // Only children that are containers themselves become nodes; the others are left out.
        for (int i = 0; i < clip->childCount(); i++)
            if (const auto inner = std::dynamic_pointer_cast<movie::DisplayContainer>(clip->childAt(i)))
                node->AddChild(take(inner));
        return node;
    };
    // Starting at the stage takes in the clips of all screens on it. The tree is built anew, so
    // marks set by clicking are lost and only those from the search text return.
    _clips = take(ScreenManager::instance()->mainClip()->stage());
    _clips->HighlightByName(_searchedClip);
    // Both statics are weak and _clips is the owner, so once this screen lets go of the tree the
    // outliner has nothing left to draw.
    NodeInfo::RootNode = MovieClipsExplorerUI::selectedNode = _clips;
    MovieClipsExplorerUI::highlight = true;
}

void SceneToolsScreen::showClips() {
    // On the first pass there is no tree, so it is read without the button being drawn.
    if (!_clips || button("Read again")) findClips();
    ImGui::SameLine();
    ImGui::SetNextItemWidth(-1);
    // True after each edit of the text, so the outlines follow the typing.
    if (named("clip name",
              ImGui::InputTextWithHint("##clip", "Outline clips named", _searchedClip, sizeof _searchedClip)))
        findClips();
    if (ImGui::BeginChild("clips", {0, 0}, true)) showClip(_clips);
    ImGui::EndChild();
}

void SceneToolsScreen::showClip(const NodeInfo::Node& node) {
    int flags = ImGuiTreeNodeFlags_OpenOnArrow | ImGuiTreeNodeFlags_SpanAvailWidth | ImGuiTreeNodeFlags_FramePadding;
    if (node->mChildren.empty()) flags |= ImGuiTreeNodeFlags_Leaf;
    if (node->highlight) flags |= ImGuiTreeNodeFlags_Selected;
    if (!node->Parent) flags |= ImGuiTreeNodeFlags_DefaultOpen;
    const bool isOpen = ImGui::TreeNodeEx(node.get(), flags, "%s", node->name.c_str());
    // Clicking a row switches the outline of that one clip, whatever the search text says.
    if (ImGui::IsItemClicked() && !ImGui::IsItemToggledOpen()) node->highlight = !node->highlight;
    if (!isOpen) return;
    for (const NodeInfo::Node& child : node->mChildren) showClip(child);
    ImGui::TreePop();
}

} // namespace ZOL
