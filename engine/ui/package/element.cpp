#include "engine/ui/package/element.h"
#include "engine/animation/animator.h"
#include "engine/draw/screen.h"
#include "engine/ui/package/packages.h"

DESCRIBE(engine::package::Element, engine::Component) {
    NEEDS(RectTransform)
    VIEWS(position, size, pivot, scale, alpha, visible, parent)
    METHODS(GlobalToLocal, Dispose)
}
DESCRIBE(engine::package::Controller::Part) { FIELDS(what, pages) }
DESCRIBE(engine::package::Controller, engine::Component) {
    FIELDS(id, parts)
    PROPERTIES(selectedIndex)
}
DESCRIBE(engine::package::Transition, engine::Component) {
    FIELDS(id, clip)
    METHODS(Play)
}
DESCRIBE(engine::package::Panel, engine::package::Element) { METHODS(GetChild, GetController, GetTransition) }
DESCRIBE(engine::package::ProgressBar, engine::package::Panel) {
    FIELDS(bar)
    PROPERTIES(max, value)
}
DESCRIBE(engine::package::TextField, engine::package::Panel) {
    NEEDS(Text)
    FIELDS(font)
    VIEWS(text)
}
DESCRIBE(engine::package::Picture, engine::package::Panel) {
    NEEDS(Image)
    FIELDS(url)
    VIEWS(fillAmount)
}
DESCRIBE(engine::package::UiTexture, engine::Object) { STATE(sprite, refCount) }
DESCRIBE(engine::package::Loader, engine::package::Element) {
    NEEDS(Image)
    PROPERTIES(url)
}
DESCRIBE(engine::package::SceneObjectWrapper, engine::Component) {
    FIELDS(supportStencil)
    VIEWS(target)
}
DESCRIBE(engine::package::Graph, engine::package::Element) { METHODS(SetNativeObject) }
DESCRIBE(engine::package::SwipeGesture, engine::Component) { STATE(onMove) }

namespace engine::package {

// ---- elements ------------------------------------------------------------------------------------------------------------------

Ref<Element> Element::Of(const Ref<Transform>& place) {
    if (!place) return {};
    auto& o = *place->object;
    if (auto known = o.GetComponent<Element>()) return known;
    if (o.GetComponent<Text>()) return o.AddComponent<TextField>();
    if (o.GetComponent<Image>()) return o.AddComponent<Picture>();
    return o.AddComponent<Panel>();
}

// The upper left corner of what holds it, in its parent's space.
static Vector2 Corner(const Ref<Transform>& parent) {
    auto above = As<RectTransform>(parent);
    return above ? Vector2(above->rect().x, above->rect().y + above->rect().height) : Vector2();
}

Vector2 Element::position() const {
    const Vector2 corner = Corner(transform->parent());
    const Vector3 at = transform->localPosition();
    return {at.x - corner.x, corner.y - at.y};
}
void Element::position(Vector2 v) {
    const Vector2 corner = Corner(transform->parent());
    transform->localPosition({corner.x + v.x, corner.y - v.y, transform->localPosition().z});
}
Vector2 Element::size() const { return rect()->rect().size(); }
void Element::size(Vector2 v) {
    rect()->SetSizeKeepingAnchors(0, v.x);
    rect()->SetSizeKeepingAnchors(1, v.y);
}
Vector2 Element::pivot() const { return {rect()->pivot().x, 1 - rect()->pivot().y}; }
void Element::pivot(Vector2 v) { rect()->pivot({v.x, 1 - v.y}); }

float Element::alpha() const {
    auto group = GetComponent<CanvasGroup>();
    return group ? group->alpha : 1;
}
void Element::alpha(float v) {
    if (v != alpha()) object->NeedComponent<CanvasGroup>()->alpha = v;
}

Ref<Panel> Element::parent() const { return As<Panel>(Of(transform->parent())); }

Vector2 Element::GlobalToLocal(Vector2 point) const {
    auto canvas = Canvas::Of(transform);
    Vector2 local;
    UiGeometry::ScreenToLocalPoint(rect(), {point.x, float(Screen::height) - point.y}, canvas ? canvas->eventCamera() : Ref<Camera>(),
                                   local);
    const Rect r = rect()->rect();
    return {local.x - r.x, r.y + r.height - local.y};
}

// ---- panels --------------------------------------------------------------------------------------------------------------------

void Controller::selectedIndex(int page) {
    page_ = page;
    for (auto& part : parts)
        if (part.what) part.what->SetActive(part.pages.Contains(page));
}

void Transition::Play() {
    if (!clip) return;
    auto player = object->NeedComponent<Animation>();
    player->AddClip(clip, id);
    player->Stop(id);
    player->Play(id);
}

Ref<Element> Panel::GetChild(const std::string& name) const {
    for (auto& child : transform->children())
        if (child->name() == name) return Of(child);
    return {};
}
List<Ref<Element>> Panel::children() const {
    List<Ref<Element>> all;
    for (auto& child : transform->children()) all.Add(Of(child));
    return all;
}
template<class T> static Ref<T> Named(const List<Ref<T>>& all, const std::string& id) {
    for (auto& one : all)
        if (one->id == id) return one;
    return {};
}
Ref<Controller> Panel::GetController(const std::string& id) const { return Named(controllers(), id); }
Ref<Transition> Panel::GetTransition(const std::string& id) const { return Named(transitions(), id); }

void ProgressBar::value(float v) {
    value_ = v;
    Show();
}
void ProgressBar::max(float v) {
    max_ = v;
    Show();
}
void ProgressBar::Show() {
    if (bar) bar->fillAmount(max_ > 0 ? value_ / max_ : 0);
}

// ---- texts and pictures --------------------------------------------------------------------------------------------------------

void TextField::ConstructFromXML() {
    if (!font.empty()) label()->font(Packages::FontOf(font));
    if (!label()->material()) label()->material(Packages::MaterialOf("Package/Text"));
}

void Picture::ConstructFromXML() {
    if (!url.empty()) image()->sprite(Packages::FindPicture(url));
    if (!image()->material()) image()->material(Packages::MaterialOf("Package/Image"));
}

Ref<UiTexture> UiTexture::Create(const Ref<Texture>& texture, Rect part) {
    auto made = New<UiTexture>();
    made->sprite = Sprite::Create(texture, part, {0.5f, 0.5f});
    return made;
}

void Loader::url(const std::string& v) {
    if (url_ == v) return;
    Clear();
    url_ = v;
    if (url_.empty()) Show({});
    else if (url_.starts_with("ui://")) LoadFromPackage(url_);
    else LoadExternal();
}
void Loader::LoadFromPackage(const std::string& itemUrl) { Show(Packages::FindPicture(itemUrl)); }
void Loader::onExternalLoadSuccess(const Ref<UiTexture>& texture) {
    texture_ = texture;
    Show(texture ? texture->sprite : Ref<Sprite>());
}
void Loader::Clear() {
    if (auto old = std::exchange(texture_, {})) FreeExternal(old);
}
void Loader::Show(const Ref<Sprite>& sprite) {
    auto image = GetComponent<Image>();
    if (!image) return;
    image->sprite(sprite);
    image->enabled(bool(sprite));
}

// ---- objects of the scene ------------------------------------------------------------------------------------------------------

Ref<SceneObjectWrapper> SceneObjectWrapper::Create() { return CreateObject("Wrapper")->AddComponent<SceneObjectWrapper>(); }

void SceneObjectWrapper::target(const Ref<SceneObject>& v) {
    if (target_ && !(target_ == v)) target_->transform->SetParent({}, false);
    target_ = v;
    if (!v) return;
    v->transform->SetParent(transform, false);
    for (auto& part : v->GetComponentsInChildren<Transform>(true)) part->object->layer = object->layer;
}

void Graph::SetNativeObject(const Ref<SceneObjectWrapper>& wrapper) {
    if (!wrapper) return;
    wrapper->object->layer = object->layer;
    wrapper->transform->SetParent(transform, false);
    const Rect r = rect()->rect();
    wrapper->transform->localPosition({r.x, r.y + r.height, 0});
}

void SwipeGesture::OnDrag(PointerEvent& event) { onMove({event.delta.x, -event.delta.y}); }

}
