#include "minigames/kits/shell_a/UIManager.h"
#include "engine/draw/screen.h"
#include "minigames/kits/shell_a/ResourceManager.h"

DESCRIBE(shella::BaseLayer, engine::Component) {
    FIELDS(id)
    METHODS(OnShow, OnHide)
}
DESCRIBE(shella::BaseDlg, engine::Component) {
    FIELDS(id)
    METHODS(OnShow, OnHide)
}
DESCRIBE(shella::BaseImage, engine::Component) {
    FIELDS(id)
    METHODS(UpdateId, Refresh)
}
DESCRIBE(shella::UIManager, engine::Component) {
    FIELDS(layerRoot, dlgRoot, firstBool, uiCamera, moveTips)
    STATE(timeStamp, top, width, height)
    METHODS(IsShowDlg)
    METHOD(SetNumGUI, [](engine::Ref<Self>, double num) { return Self::SetNumGUI(num); })
    METHOD(HideDlg, [](Ref<shella::UIManager> self, bool destroy) { self->HideDlg(destroy); })
}

namespace shella {

void ShowOnly(const List<Ref<SceneObject>>& objects, int index) {
    for (int i = 0; i < objects.count(); ++i) objects[i]->SetActive(i == index);
}

// ---- the screens' bases ----------------------------------------------------------------------------------------------------------

void BaseLayer::OnShow(Value obj) {
    _param = std::move(obj);
    object->SetActive(true);
}
void BaseLayer::OnHide(Callback<void()> callback) {
    object->SetActive(false);
    callback.Try();
}

void BaseDlg::OnShow(Value obj) {
    _param = std::move(obj);
    object->SetActive(true);
}
void BaseDlg::OnHide() { object->SetActive(false); }

void BaseDlg::Leave(Ref<Animation> anim, const std::string& clip, Callback<void()> then) {
    if (leaves()) return;
    if (anim) anim->Play(clip);
    leaving_ = StartRoutine(UIManager::AnimListener(anim, clip, then));
}

// ---- start -----------------------------------------------------------------------------------------------------------------------

void UIManager::Awake() {
    copy().ui = this;
    const Rect safe = Screen::safeArea();
    top = CanvasWidth() / float(Screen::width) * (float(Screen::height) - safe.height);
}

float UIManager::CanvasWidth() const { return As<RectTransform>(transform)->rect().width; }

void UIManager::Start() {
    const Rect rect = As<RectTransform>(transform)->rect();
    width = rect.width;
    height = rect.height;
    StartRoutine(FindScreens());
}

// The first of each class is taken and hidden.
template<class Screen> static void Collect(Ref<Transform> root, std::map<const Class*, Ref<Screen>>& found) {
    for (auto& screen : root->GetComponentsInChildren<Screen>(true))
        if (found.try_emplace(&screen->type(), screen).second) screen->object->SetActive(false);
}

Routine UIManager::FindScreens() {
    co_await NextFrame();
    Collect(layerRoot, layers);
    co_await NextFrame();
    Collect(dlgRoot, dlgs);
    co_await NextFrame();
    ShowFirst();
}

Ref<SceneObject> UIManager::Make(const Class& c, Ref<Transform> root, const char* complaint) {
    const std::string name = ShortName(c);
    const auto resources = copy().resources;
    if (auto original = resources ? resources->GetResource<SceneObject>(name) : nullptr) return Instantiate(original, root);
    LogError(complaint + name);
    return {};
}

// ---- layers ----------------------------------------------------------------------------------------------------------------------

void UIManager::ShowLayer(Class& kit, Value obj) {
    if (auto before = std::exchange(showLayer, nullptr)) before->OnHide({});
    Class& c = copy().Own(kit);
    auto layer = Known(layers, kit);
    if (!layer)
        if (auto made = Make(c, layerRoot, "Not Find Layer:")) layer = layers[&c] = As<BaseLayer>(made->GetComponent(c));
    showLayer = layer;
    if (layer) layer->OnShow(std::move(obj));
}

void UIManager::HideLayer(Class& kit, bool isDestroy) {
    const auto found = layers.find(&copy().Own(kit));
    if (found == layers.end()) return;
    const auto layer = found->second;
    if (showLayer == layer) showLayer = nullptr;
    if (isDestroy) layers.erase(found);
    layer->OnHide({});
    if (isDestroy) Destroy(layer->object);
}

// ---- dialogs ---------------------------------------------------------------------------------------------------------------------

void UIManager::ShowDlg(Class& kit, Value obj) {
    Class& c = copy().Own(kit);
    auto dlg = Known(dlgs, kit);
    if (dlg && !copy().showsDialogsAgain && dlg->object->active()) {
        if (!dlg->leaves()) return;
        dlg->OnHide();  // and it comes anew
    }
    if (!dlg)
        if (auto made = Make(c, dlgRoot, "Not Find dlg:")) dlg = dlgs[&c] = As<BaseDlg>(made->GetComponent(c));
    if (!dlg) return;
    dlg->OnShow(std::move(obj));
    showDlgs.Add(dlg);
}

void UIManager::Close(int listed, bool destroy) {
    const auto dlg = showDlgs.Take(listed);
    dlg->OnHide();
    if (!destroy) return;
    std::erase(showDlgs, dlg);
    dlgs.erase(&dlg->type());
    Destroy(dlg->object);
}

void UIManager::HideDlg(Class& kit, bool destroy) {
    const Class* c = &copy().Own(kit);
    for (int i = 0; i < showDlgs.count(); ++i)
        if (&showDlgs[i]->type() == c) return Close(i, destroy);
}

void UIManager::HideDlg(bool destroy) {
    for (int i = showDlgs.count(); i-- > 0;)
        if (showDlgs[i]->object->activeSelf()) return Close(i, destroy);
}

bool UIManager::IsShowDlg() const {
    return std::ranges::any_of(showDlgs, [](auto& dlg) { return dlg->object->activeSelf(); });
}

// A dialog that its template gives no id has that of its class's name.
Ref<BaseDlg> UIManager::Listed(int id) const {
    for (auto& dlg : showDlgs)
        if (id == (dlg->id ? dlg->id : copy().dlgIds->Ready().ValueOf(ShortName(dlg->type())).value_or(0))) return dlg;
    return {};
}

// ---- aids ------------------------------------------------------------------------------------------------------------------------

Routine UIManager::AnimListener(Ref<Animation> anim, std::string animName, Callback<void()> act) {
    while (anim && anim->IsPlaying(animName)) co_await NextFrame();
    act.Try();
}

// Cut after the first digit behind the point, not rounded. From T on the limits are floats.
std::string UIManager::SetNumGUI(double num) {
    if (num < 1000) return Format("{}", int64_t(float(num)));
    struct Band {
        double below, divisor;
        char suffix;
    };
    static constexpr Band bands[] = {{1e6, 1e3, 'K'},     {1e9, 1e6, 'M'},     {1e12, 1e9, 'B'},
                                     {1e15f, 1e12f, 'T'}, {1e18f, 1e15f, 'P'}, {1e21f, 1e18f, 'E'},
                                     {1e24f, 1e21f, 'Z'}, {1e27f, 1e24f, 'Y'}, {1e30f, 1e27f, 'S'}};
    for (auto& band : bands)
        if (num < band.below) {
            const std::string text = Format("{}", num / band.divisor);
            const size_t point = text.find('.');
            return (point == std::string::npos ? text : text.substr(0, point + 2)) + band.suffix;
        }
    return "";
}

void UIManager::HideMoveTips() {
    if (moveTips) moveTips->SetActive(false);
    moveTipsTime = 0;
    moveTipsBool = true;
}

bool UIManager::CountMoveTips(bool playerRuns, int shownAfter) {
    if (!moveTipsBool || !playerRuns || ++moveTipsTime < shownAfter) return false;
    if (moveTips) moveTips->SetActive(true);
    moveTipsBool = false;
    return true;
}

}
