/*
 * Loads interface packages with all they depend on, builds windows from them, shows pooled
 * textures and models inside, and stacks canvas views. A window's ShowWnd loads its package before
 * OnInit creates the content from it. Packages are counted per load, and a timer drops those whose
 * count is back at zero, so each load needs one unload. The package list is read at the first
 * search, which also sets up fonts and classes before any package is added. The package tables,
 * the texture pool and the view stack last as long as the program and are emptied at the Stopped
 * stage.
 */
#include "minigames/kits/brain_teaser/fork/Screens.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "minigames/kits/brain_teaser/fork/Host.h"

DESCRIBE(Kulvane::ZrCore::ExPackageDataItem) { FIELDS(pkgId, pkgName, publishName, relations, refCount) }
DESCRIBE(Kulvane::ZrCore::ExPackageData) { FIELDS(itemList) }
DESCRIBE(Kulvane::ZrCore::ExUIPackage) {
    METHODS(LoadPackage, UnloadPackage, ClearAllData, CreateExtensionUrl, OnCheckUnusedEvent, LogLoadedPackage)
}
DESCRIBE(Kulvane::ZrCore::WindowBase, engine::package::Window) {
    FIELDS(mIsMoveOutScreen, mIsFullScreen, mIsLiuHaiDeviceMatch)
    METHODS(ShowWnd, FindObject, FindController, FindTransition)
}
DESCRIBE(Kulvane::ZrCore::ExLoader, engine::package::Loader) {}
DESCRIBE(Kulvane::ZrCore::Ex3DHolder, engine::package::Panel) {
    STATE(Model, CanRotation)
    VIEWS(ModelPosition, ModelScale, ModelEulerAngles)
    METHODS(SetModel, SetModel_Perfabs, SetParticle, SetXYZ, SetZ, SetAutoRotation)
}
DESCRIBE(Kulvane::ZrCore::ViewBase, engine::Component) {
    VIEWS(canvas)
    METHODS(ShowToTop, Remove)
}

namespace Kulvane::ZrCore {
using package::Packages;

// ---- packages ----------------------------------------------------------------------------------------------------------------------

static std::map<std::string, std::string> idsByName;
static std::map<std::string, ExPackageDataItem> datasById;
static std::set<std::string> added;  // ids of those that the toolkit has now
// Kept as one value, so that adding and removing the timer name the same callback.
static const Callback<void()> checkUnused = ExUIPackage::OnCheckUnusedEvent;
static const AtStage forgotten(Stage::Stopped, [] {
    ExUIPackage::ClearAllData();
    ViewStack::Instance().Clean();
    UiPkgTextureManager::Instance() = {};
});

void ExUIPackage::LazyInitData() {
    // An empty map means that the list hasn't been read. If the list is missing the map stays
    // empty, and the next call tries again.
    if (!idsByName.empty()) return;
    auto list = BundleLoader::LoadUIPackage();
    if (!list) return;
    Guarded("the list of packages", [&] {
        for (auto& item : FromJson<ExPackageData>(Json::Parse(list->text, list->path)).itemList) {
            // Ends the reading at the first name or id that comes twice; the items before it are
            // already in both maps.
            if (idsByName.contains(item.pkgName) || datasById.contains(item.pkgId)) throw Error(item.pkgName + " is listed twice");
            idsByName[item.pkgName] = item.pkgId;
            datasById[item.pkgId] = item;
        }
    });
    InitUiPackage();
}

void ExUIPackage::InitUiPackage() {
    Packages::ClearFonts();
    Packages::defaultFont = "corvathxi_" + ResourceLoad.GetLanguageMark();
    for (auto family : {"H LT 57", "H LT 57 c"}) Packages::RegisterFont(family, Font::Default());  // no game brings the fonts themselves
    Packages::modalLayerColor = {0, 0, 0, 0.5f};
    Packages::SetLoaderClass(classOf<ExLoader>);
    Packages::SetItemClass(CreateExtensionUrl("Common", "3DHolder"), classOf<Ex3DHolder>);
}

List<std::string> ExUIPackage::SearchAllRelations(const std::string& name) {
    LazyInitData();
    List<std::string> found;
    std::function<void(const std::string&)> search = [&](const std::string& id) {
        // found is also the record of visited ids, so packages that need each other don't loop. If
        // A needs B and C, and B needs C and A, the result is A, B, C. Ids that aren't in the list
        // are passed over, and an unknown name gives an empty result.
        if (found.Contains(id) || !datasById.contains(id)) return;
        found.Add(id);
        for (auto& other : datasById[id].relations) search(other);
    };
    if (idsByName.contains(name)) search(idsByName[name]);
    return found;
}

void ExUIPackage::LoadPackage(const std::string& name) {
    for (auto& id : SearchAllRelations(name)) AddPackage(id);
}

void ExUIPackage::AddPackage(const std::string& id) {
    auto& item = datasById[id];
    // Only the first load hands the package to the toolkit; later ones just count. If A needs B,
    // loading A and then B leaves A at 1 and B at 2. Unloading A makes that 0 and 1, so the next
    // check drops A alone.
    if (!added.insert(id).second) {
        ++item.refCount;
        return;
    }
    item.refCount = 1;
    Packages::AddPackage(item.publishName + "/" + item.publishName, [](const std::string& file, const std::string& ending, const Class&,
                                                                       Packages::Release&) {
        // The toolkit asks for each file by stem and ending. Names with "!a" are answered with
        // none here, without a search that would write to the log.
        const std::string asset = file + ending;
        return asset.find("!a") == asset.npos ? BundleLoader::LoadUI(asset) : Ref<Object>();  // pictures hold their alpha
    });
}

void ExUIPackage::UnloadPackage(const std::string& name) {
    for (auto& id : SearchAllRelations(name))
        if (added.contains(id)) --datasById[id].refCount;
    // Nothing is dropped at once: the check comes every 5 seconds, and a package loaded again
    // before it is kept. The count has no floor and the check looks for exactly 0, so call this
    // once for each LoadPackage and no more.
    TimerUtils::Add(5, 0, checkUnused);
}

// Runs until there is nothing more to drop.
void ExUIPackage::OnCheckUnusedEvent() {
    // Only the id leaves added; the item stays in datasById, so the package can be loaded again
    // later. A round that drops something keeps the timer, and the first round that drops nothing
    // ends it.
    const size_t dropped = std::erase_if(added, [](const std::string& id) {
        const bool unused = datasById[id].refCount == 0;
        if (unused) Packages::RemovePackage(id);
        return unused;
    });
    if (!dropped) TimerUtils::Remove(checkUnused);
}

void ExUIPackage::ClearAllData() {
    TimerUtils::Remove(checkUnused);
    idsByName.clear();
    datasById.clear();
    added.clear();
}

// A package at 0 that still waits for the check isn't listed.
void ExUIPackage::LogLoadedPackage() {
    for (auto& [id, item] : datasById)
        if (item.refCount > 0) LogInfo(Format("包 {} 正在被引用。个数 {}", item.pkgName, item.refCount));
}

// ---- windows -----------------------------------------------------------------------------------------------------------------------

void WindowBase::ShowWnd() {
    // Counts one load at every call, also when the window was shown before.
    ExUIPackage::LoadPackage(mPkgName);
    Show();
}

void WindowBase::OnInit() {
    content(As<package::Panel>(Packages::CreateObject(mPkgName, mItemName)));
    // Collects the parts before DoInit, which comes last so that a derived window can find them
    // and sees its final size.
    OnInitMember();
    pivot({0.5f, 0.5f});
    scale({1, 1});
    alpha(1);
    CenterOnRoot();
    sortingOrder(1);
    SetFrameScreenState();
    DoInit();
}

void WindowBase::OnInitMember() {
    // Content that is missing or isn't a panel leaves the maps empty, and the Find methods then
    // return none.
    if (!content()) return;
    // Looks at direct children alone, not at theirs. Of two with the same name the later one
    // stays.
    for (auto& child : content()->children())
        if (child->name().starts_with("m_")) mParams[child->name()] = child;
    // Controllers and transitions are stored by id, so that is what FindController and
    // FindTransition have to be given.
    for (auto& controller : content()->controllers()) mController[controller->id] = controller;
    for (auto& transition : content()->transitions()) mTransition[transition->id] = transition;
}

void WindowBase::SetFrameScreenState() {
    // Full screen is the default; a window that should keep its own size must clear the flag
    // before OnInit.
    if (!mIsFullScreen) return;
    const Vector2 all = package::Root::Instance()->size();
    size(all);
    if (auto sheet = content() ? content()->GetChild("Com_FullScreen") : Ref<package::Element>()) sheet->size(all);
}

bool WindowBase::GetDeviceScreenInfo(int& notchWidth) {
    notchWidth = SDKCenter::GetDevice().GetNotchWidth();
    return SDKCenter::GetDevice().HasNotchInScreen();
}

// ---- textures by address -----------------------------------------------------------------------------------------------------------

UiPkgTextureManager& UiPkgTextureManager::Instance() {
    static UiPkgTextureManager instance;
    return instance;
}

// Doesn't count users: whoever shows the texture raises its refCount, as ExLoader does. A failed
// load isn't pooled, so the next request tries again.
Ref<package::UiTexture> UiPkgTextureManager::GetNTexture(const std::string& path) {
    if (auto known = pool_.find(path); known != pool_.end()) return known->second.texture;
    auto sprite = ResourceLoad.LoadSpriteAtlasForUiPkg(path);
    if (!sprite) return {};
    auto texture = package::UiTexture::Create(sprite->texture, sprite->rect);
    pool_[path] = {texture, sprite};
    return texture;
}
void UiPkgTextureManager::RemoveUnusedTexture() {
    std::erase_if(pool_, [](auto& each) {
        auto& [texture, sprite] = each.second;
        if (texture && texture->refCount) return false;
        // The texture was made from the sprite's picture, so it is disposed of before the sprite
        // is unloaded.
        if (texture) texture->Dispose();
        ResourceLoad.UnloadResource(sprite);
        return true;
    });
}

void ExLoader::LoadExternal() {
    const std::string path = url().find("tex://") == std::string::npos ? "" : Replace(url(), "tex://", "");
    auto texture = path.empty() ? Ref<package::UiTexture>() : UiPkgTextureManager::Instance().GetNTexture(path);
    if (!texture) {
        LogError("can not find : " + url());
        return onExternalLoadFailed();
    }
    // FreeExternal takes this back; until then RemoveUnusedTexture leaves the texture in the pool.
    ++texture->refCount;
    onExternalLoadSuccess(texture);
}

// ---- models on the screen ----------------------------------------------------------------------------------------------------------

void Ex3DHolder::ConstructFromXML() {
    wrapper_ = package::SceneObjectWrapper::Create();
    wrapper_->supportStencil = true;
    if (auto place = As<package::Graph>(GetChild("holder"))) place->SetNativeObject(wrapper_);
    // Always listens; OnSwipeMove checks CanRotation itself, so turning can be allowed or
    // forbidden at any time.
    object->AddComponent<package::SwipeGesture>()->onMove.Add({this, &Ex3DHolder::OnSwipeMove});
}

void Ex3DHolder::Place(const Ref<SceneObject>& model, Vector3 scale, Vector3 eulerAngles) {
    Model = model;
    // The holder owns what it shows: the former model is destroyed, unless the same one is placed
    // again.
    if (auto old = wrapper_->target(); old && !(old == model)) DestroyNow(old);
    wrapper_->target(model);
    // Puts the model at the pivot, with y negated because the panel counts downwards and the
    // model's space upwards. A panel of 400 by 600 with its pivot at 0.5, 0.5 gives 200, -300.
    ModelPosition({size().x * pivot().x, -size().y * pivot().y, 1000});
    ModelScale(scale);
    ModelEulerAngles(eulerAngles);
}
void Ex3DHolder::SetModel(const std::string& path, Vector3 scale, Vector3 eulerAngles, bool) {
    Model = BundleLoader::LoadBattleAndInstantiate(path);
    if (!Model) return LogError("model is null , path = " + path);
    Place(Model, scale, eulerAngles);
}
void Ex3DHolder::SetModel_Perfabs(const Ref<SceneObject>& model, Vector3 scale, Vector3 eulerAngles, bool) {
    // Ownership passes to the holder, whose next Place with another model destroys this one. None
    // changes nothing.
    if (model) Place(model, scale, eulerAngles);
}
void Ex3DHolder::SetParticle(const std::string& path, Vector3 scale, Vector3 eulerAngles) {
    Model = BundleLoader::LoadBattleAndInstantiate(path);
    if (!Model) return LogError("SetParticle is null , path = " + path);
    Place(Model, scale, eulerAngles);
    // Shrinks effects on screens narrower than 16:9 and never enlarges them: an aspect of 1.3333
    // gives 0.75, while 2.1667 would give about 1.22 and is held at 1.
    ParticleScale(Vector3::one * std::min(Screen::aspect() / 1.7777778f, 1.f));
}
void Ex3DHolder::ParticleScale(Vector3 v) {
    for (auto& particles : Model->GetComponentsInChildren<ParticleSystem>(true)) particles->transform->localScale(v);
}
void Ex3DHolder::SetZ(float z) {
    // Reads the position from Model, so there must be one.
    const Vector3 at = ModelPosition();
    SetXYZ(at.x, at.y, z);
}

void Ex3DHolder::SetAutoRotation(bool on, float speed) {
    // Stored before the early return, so a new speed takes effect while the model is already
    // turning, without a second timer.
    speed_ = speed;
    if (std::exchange(turns_, on) == on) return;
    if (on) TimerUtils::AddUpdate({this, &Ex3DHolder::OnUpdateAutoRotation});
    else TimerUtils::Remove({this, &Ex3DHolder::OnUpdateAutoRotation});
}
void Ex3DHolder::OnUpdateAutoRotation() {
    if (Model) ModelEulerAngles(ModelEulerAngles() + Vector3(0, speed_, 0));
}
void Ex3DHolder::OnSwipeMove(Vector2 movement) {
    // Only a mostly sideways swipe turns the model: 5 across and 3 down does, 3 across and 5 down
    // doesn't.
    if (!CanRotation || !Model || std::abs(movement.x) <= std::abs(movement.y)) return;
    const float degrees = std::nearbyint(movement.x);
    // Movements that round to less than 2 are ignored; 5.4 to the right turns by -5 degrees.
    if (std::abs(degrees) >= 2) Model->transform->Rotate({0, -degrees, 0}, true);
}
// The timer's callback points to this object, so it must not outlive it.
void Ex3DHolder::OnDestroy() { TimerUtils::Remove({this, &Ex3DHolder::OnUpdateAutoRotation}); }

// ---- views -------------------------------------------------------------------------------------------------------------------------

void ViewBase::Awake() {
    mCanvas = GetComponent<Canvas>();
    mRectTransform = As<RectTransform>(transform);
}
void ViewBase::ShowToTop() { ViewStack::Instance().PushView(this); }
void ViewBase::Remove() {
    // Leaves the stack while the view still exists, and only then destroys its object.
    ViewStack::Instance().RemoveView(this);
    DestroyNow(object);
}

ViewStack& ViewStack::Instance() {
    static ViewStack instance;
    return instance;
}
void ViewStack::PushView(const Ref<ViewBase>& view) {
    // Takes the highest order in the stack and adds one: beside views at 3 and 7 the new one gets
    // 8, and the first of all gets 1.
    int top = DefaultSoringOrder;
    for (auto& other : views_)
        if (other && other->canvas()) top = std::max(top, other->canvas()->sortingOrder);
    if (view->canvas()) view->canvas()->sortingOrder = top + 1;
    views_.Add(view);
}
Ref<ViewBase> ViewStack::LoadView(const std::string& path) {
    auto found = BundleLoader::Load(path);
    // The new view isn't in the stack yet; ShowToTop puts it there.
    return found ? Instantiate(found)->GetComponent<ViewBase>() : Ref<ViewBase>();
}

}
