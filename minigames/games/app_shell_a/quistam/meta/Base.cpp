#include "minigames/games/app_shell_a/quistam/meta/Base.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"

DESCRIBE(QuistamEnter::TransInfo) { FIELDS(pos) }
DESCRIBE(QuistamEnter::Lock) { FIELDS(locks) }
DESCRIBE(QuistamEnter::BtnInfo) { FIELDS(Infos) }
DESCRIBE(QuistamEnter::BuildBtnInfo, engine::Component) { FIELDS(buildIndex, buildPrice, buildText, buildSlider, buildBtn) }
DESCRIBE(QuistamEnter::SceneControl, engine::Component) {
    FIELDS(All, allLocks, sceneLock)
    STATE(Things)
    STATICS(instance)
    METHODS(GetPos)
}
DESCRIBE(QuistamEnter::ScenePack, QuistamEnter::Panel) {
    FIELDS(CloseLookBtn, LockAllBtn, LookBtn, AdKeyBtn, AdGetBtn, DiaGetBtn, HammerText, KeyText, sceneCamera, camera_Scene, modelCamera)
    FIELDS(camera0, ui_Camera, parents, xSpeed, ySpeed)
    STATE(btnInfos, _sceneIndex, isSlide, isLook, lockBtnList, xDeg, yDeg)
    STATICS(instance)
    METHODS(BtnClick, Show, Refresh, Create, hide, SetUIItemPos, FreshNum, TakeLook, CloseLook, Hide, ClampAngle)
}
DESCRIBE(QuistamEnter::BtnPressed, engine::Component) {}

namespace QuistamEnter {

// ---- the model -------------------------------------------------------------------------------------------------------------------

void SceneControl::OnEnable() {
    auto& data = AppData::Instance();
    if (data.LockInfo.empty()) {
        data.LockSceneIndex.clear();
        for (int floor = 0; floor < allLocks.count(); ++floor) {
            data.LockSceneIndex.Add(floor == 0);
            data.LockInfo.Add({List<int>(allLocks[floor].locks.size(), floor == 0)});
        }
    }
    for (int floor = 0; floor < allLocks.count(); ++floor)
        for (int i = 0; i < allLocks[floor].locks.count(); ++i)
            allLocks[floor].locks[i]->SetActive(data.LockInfo[floor].sceneInfos[i] != 1);
    for (int floor = 0; floor < sceneLock.count(); ++floor)
        if (sceneLock[floor]) sceneLock[floor]->SetActive(data.LockSceneIndex[floor] != 1);
    GetPos();
    const auto& plans = ConfigManager::instance->buildConfig->infos;
    for (int floor = 0; floor < Things.count(); ++floor)
        for (int i = 0; i < Things[floor].pos.count(); ++i)
            Things[floor].pos[i]->object->SetActive(data.SceneList[floor].sceneInfos[i] >= plans[floor].buildNums[i]);
}

void SceneControl::GetPos() {
    auto& steps = AppData::Instance().SceneList;
    Things.clear();
    for (auto& floor : All->children()) Things.Add({floor->children()});
    if (!steps.empty()) return;
    for (auto& floor : Things) steps.Add({List<int>(floor.pos.size(), 0)});
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

constexpr float FloorHeight = 22;
static Vector3 ViewOf(float floor) { return {0, FloorHeight * floor, -20}; }

static const BuildInfo& Plan(int floor) { return ConfigManager::instance->buildConfig->infos[floor]; }
static AppData& Data() { return AppData::Instance(); }

void ScenePack::OnEnable() {
    for (auto& button : {LockAllBtn, LookBtn}) button->object->SetActive(false);
    AdKeyBtn->SetActive(false);
    AdGetBtn->SetActive(true);
    DiaGetBtn->SetActive(true);
    Look(false);
    isSlide = true;
    _sceneIndex = 0;
    FreshNum();
    sceneCamera->transform->localPosition(ViewOf(0));
    Leave("TankShopDlg_Enter", [self = Ref(this)] {
        for (int floor = 0; floor < self->parents.count(); ++floor)
            if (self->parents[floor]->childCount()) self->Refresh(floor);
            else self->Create(floor);
        self->Show(self->_sceneIndex);
    });
}

void ScenePack::OnDisable() {
    if (auto screen = MainLayer::instance; screen && screen->sceneTip) screen->sceneTip->SetActive(!Data().isGetKey || Data().Hammer >= 1);
}

void ScenePack::FreshNum() {
    HammerText->text(std::to_string(Data().Hammer));
    KeyText->text(std::to_string(Data().KeyNum));
}

void ScenePack::SetUIItemPos(Vector3 worldPosition, Ref<RectTransform> rect) {
    UIManager::instance->SetUIItemPos(worldPosition, rect, sceneCamera);
}

void ScenePack::Create(int index) {
    const auto& pieces = SceneControl::instance->Things[index].pos;
    if (index >= btnInfos.count()) btnInfos.resize(size_t(index) + 1);
    btnInfos[index].Infos.clear();
    for (int i = 0; i < pieces.count(); ++i) {
        auto button = UIPool::instance->CreateBuildBtn(5);
        button->buildIndex = i;
        button->buildPrice = Plan(index).prices[i];
        button->transform->SetParent(parents[index], false);
        btnInfos[index].Infos.Add(button);
    }
    Refresh(index);
}

void ScenePack::Refresh(int index) {
    const auto& pieces = SceneControl::instance->Things[index].pos;
    for (int i = 0; i < btnInfos[index].Infos.count(); ++i) {
        const auto button = btnInfos[index].Infos[i];
        if (!button) continue;
        const int goal = Plan(index).buildNums[i], done = Data().SceneList[index].sceneInfos[i];
        SetUIItemPos(pieces[i]->position(), As<RectTransform>(button->transform));
        button->object->SetActive(done < goal);
        pieces[i]->object->SetActive(done >= goal);
        button->buildText->text(Format("{}/{}", done, goal));
        button->buildSlider->fillAmount(float(done) / float(goal));
        OnClick(button->buildBtn, [self = Ref(this), button] { self->Build(button); });
    }
}

void ScenePack::hide(int index) {
    for (auto& button : btnInfos[index].Infos)
        if (button) button->object->SetActive(false);
}

void ScenePack::Build(Ref<UIItem> button) {
    if (Data().Hammer < std::max(button->buildPrice, 1)) return Tip("锤子不足");
    LogOrdinaryError("消耗锤子...");
    PlaySound(SoundId::Hammer);
    --Data().Hammer;
    ++Data().takeHarm;
    FreshNum();
    isSlide = false;
    button->buildBtn->interactable(false);
    UIManager::instance->When(button->buildAnima, "buildAnima", [self = Ref(this), button, floor = _sceneIndex] {
        const int piece = button->buildIndex, goal = Plan(floor).buildNums[piece];
        self->isSlide = true;
        button->buildBtn->interactable(true);
        if (++Data().SceneList[floor].sceneInfos[piece] == goal) {
            FlyTo(TopDlg::instance->diamondsImg, RewardKind::Diamond, 10, goal, button->transform->position());
            for (int i = 0; i < goal; ++i) Report("59", "解锁所获得的钻石数量累计");
            Report("60", "建造的物品数量");
        }
        self->Refresh(floor);
    });
}

// ---- floors and locks ------------------------------------------------------------------------------------------------------------

void ScenePack::ClearLocks() {
    for (auto& button : std::exchange(lockBtnList, {}))
        if (button) button->restore();
}

void ScenePack::Show(int index) {
    LogOrdinaryError("-----------");
    const bool open = Data().LockSceneIndex[index] == 1;
    camera_Scene->transform->localPosition({0, FloorHeight * float(index), 20});
    LookBtn->object->SetActive(false);
    LockAllBtn->object->SetActive(false);
    AdKeyBtn->SetActive(!open && !Data().isGetKey);
    AdGetBtn->SetActive(open);
    DiaGetBtn->SetActive(open);
    for (int floor = 0; floor < btnInfos.count(); ++floor)
        if (floor == index && open) Refresh(floor);
        else hide(floor);
    ClearLocks();
    const auto& closed = Data().LockInfo[index].sceneInfos;
    for (int i = 0; i < closed.count(); ++i) {
        if (closed[i]) continue;
        auto button = UIPool::instance->CreateBuildBtn(6);
        button->lockIndex = i;
        button->transform->SetParent(parents[index], false);
        SetUIItemPos(SceneControl::instance->allLocks[index].locks[i]->transform->position(), As<RectTransform>(button->transform));
        OnClick(button->lockBtn, [self = Ref(this), button] { self->Unlock(button); });
        lockBtnList.Add(button);
    }
    OfferAll();
}

void ScenePack::OfferAll() {
    if (Data().LockSceneIndex[_sceneIndex] || lockBtnList.empty() || Data().KeyNum < lockBtnList.count()) return;
    LockAllBtn->object->SetActive(true);
    for (auto& button : lockBtnList) button->lockBtn->enabled(false);
}

void ScenePack::OpenFloor(int floor, bool atOnce) {
    const auto cover = SceneControl::instance->sceneLock[floor];
    UIManager::instance->When(cover->GetComponent<Animation>(), "lockModelAnima", [self = Ref(this), cover, floor, atOnce] {
        cover->SetActive(false);
        if (floor == self->_sceneIndex) self->Show(floor);
        if (atOnce && floor == 1) Report("58", "解锁第二层房间");
    });
}

void ScenePack::Unlock(Ref<UIItem> button) {
    if (Data().KeyNum < 1) return Tip("钥匙不足");
    LogOrdinaryError("消耗钥匙...");
    --Data().KeyNum;
    FreshNum();
    button->lockBtn->interactable(false);
    auto& locks = Data().LockInfo[_sceneIndex].sceneInfos;  // it counts at once, as the screen may close meanwhile
    locks[button->lockIndex] = 1;
    const bool last = !locks.Contains(0);
    if (last) Data().LockSceneIndex[_sceneIndex] = 1;
    const auto lock = SceneControl::instance->allLocks[_sceneIndex].locks[button->lockIndex];
    UIManager::instance->When(button->lockAnima, "LockBtnAnima", [self = Ref(this), button, lock, last, floor = _sceneIndex] {
        lock->SetActive(false);
        if (button) {
            self->lockBtnList.Remove(button);
            button->restore();
        }
        if (last) self->OpenFloor(floor, false);
    });
}

Routine ScenePack::LockAll(int floor) {
    isSlide = false;
    for (int& lock : Data().LockInfo[floor].sceneInfos) lock = 1;
    Data().LockSceneIndex[floor] = 1;
    for (auto& button : List(lockBtnList)) {
        button->lockAnima->Play("LockBtnAnima");
        co_await Seconds(0.3);
        if (!button) co_return;  // the screen closes
        SceneControl::instance->allLocks[floor].locks[button->lockIndex]->SetActive(false);
        button->restore();
    }
    lockBtnList.clear();
    isSlide = true;
    OpenFloor(floor, true);
}

// ---- buttons ---------------------------------------------------------------------------------------------------------------------

void ScenePack::BtnClick(Ref<SceneObject> obj) {
    constexpr int Price = 200;
    PlaySound(SoundId::UIBtn);
    const std::string& name = obj->name();
    const auto fly = [self = Ref(this), from = obj->transform->position()](RewardKind kind, int count, Ref<Text> to, int& owned) {
        owned += count;
        UIAnimPool::instance->Create2DItem(int(kind), from, to->transform->parent()->child(0)->object, self->transform, count, count,
                                           [self] { self->FreshNum(); });
    };
    if (name == "LookBtn") TakeLook();
    else if (name == "CloseLookBtn") CloseLook();
    else if (name == "CloseBtn") Hide({});
    else if (name == "LockAllBtn") {
        LockAllBtn->object->SetActive(false);
        Data().KeyNum -= lockBtnList.count();
        FreshNum();
        StartRoutine(LockAll(_sceneIndex));
    } else if (name == "AdGetBtn")
        Ask("video_7", [self = Ref(this), fly](bool watched) {
            if (watched) fly(RewardKind::Hammer, 3, self->HammerText, Data().Hammer);
        });
    else if (name == "AdKeyBtn")
        Ask("video_6", [self = Ref(this), fly](bool watched) {
            if (!watched || std::exchange(Data().isGetKey, true)) return;
            self->AdKeyBtn->SetActive(false);
            fly(RewardKind::Key, 1, self->KeyText, Data().KeyNum);
            self->OfferAll();
        });
    else if (name == "DiaGetBtn") {
        if (Data().diamonds < Price) return Tip("钻石不足");
        Data().diamonds -= Price;
        RefreshTop();
        fly(RewardKind::Hammer, 6, HammerText, Data().Hammer);
        Report("57", "基地钻石购买锤子次数");
    }
}

void ScenePack::Hide(Callback<void()> callback) {
    isSlide = false;
    ClearLocks();
    Leave("TankShopDlg_Exit", [self = Ref(this), callback] {
        if (auto model = MainLayer::instance->_buildModel) model->SetActive(false);
        Callback(callback).Try();
        self->object->SetActive(false);
    });
}

// ---- looking round ---------------------------------------------------------------------------------------------------------------

float ScenePack::ClampAngle(float angle, float min, float max) {
    if (angle < -360) angle += 360;
    if (angle > 360) angle -= 360;
    return Clamp(angle, min, max);
}

void ScenePack::Look(bool on) {
    CloseLookBtn->object->SetActive(on);
    camera_Scene->transform->localRotation(Quaternion::identity);
    camera_Scene->enabled(on);
    for (auto& camera : {modelCamera, camera0, ui_Camera})
        if (camera) camera->enabled(!on);
    isLook = on;
    if (on) xDeg = yDeg = 0;
}

void ScenePack::Update() {
    constexpr float Top = 125, Bottom = -3, Most = 50;
    if (!Input::touchCount()) return;
    const Touch touch = Input::GetTouch(0);
    if (isLook) {
        if (Input::touchCount() != 1 || touch.phase != TouchPhase::Moved) return;
        xDeg = ClampAngle(xDeg - Input::Axis("Mouse X") * xSpeed * 0.02f, -Most, Most);
        yDeg = ClampAngle(yDeg + Input::Axis("Mouse Y") * ySpeed * 0.02f, -Most, Most);
        camera_Scene->transform->localEulerAngles({yDeg, xDeg, 0});
        return;
    }
    if (!isSlide || btnInfos.empty()) return;
    const auto view = sceneCamera->transform;
    const float y = view->localPosition().y;
    if (touch.phase == TouchPhase::Moved) {
        const float way = touch.delta.y;
        if (std::abs(way) <= 10) return;
        ClearLocks();
        for (auto& button : {AdKeyBtn, AdGetBtn, DiaGetBtn, LookBtn->object}) button->SetActive(false);
        for (int floor = 0; floor < btnInfos.count(); ++floor) hide(floor);
        coinSeq.Kill();
        slid_ = true;
        if (way > 0 ? y > Bottom : y < Top) view->localPosition({0, y - way / 70, view->localPosition().z});
    } else if (touch.phase == TouchPhase::Ended && std::exchange(slid_, false)) {
        const int floor = Clamp(int((y + 7) / FloorHeight), 0, parents.count() - 1);
        coinSeq = Tweens::LocalMoveY(view, FloorHeight * float(floor), 0.2f).OnComplete([self = Ref(this), floor] {
            self->_sceneIndex = floor;
            self->sceneCamera->transform->localPosition(ViewOf(float(floor)));
            self->Show(floor);
        });
    }
}

void BtnPressed::OnPointerDown(PointerEvent&) {
    ScenePack::instance->TakeLook();
    LogInfo("进入...");
}
void BtnPressed::OnPointerUp(PointerEvent&) { ScenePack::instance->CloseLook(); }

}
