#include "minigames/games/action/pembrovi/FishControll.h"
#include "engine/math/usable.h"
#include "minigames/games/action/pembrovi/SoundManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::FishSceneData) {
    FIELDS(_fishScen, _isEndGame, _eatFishCount, _eatGrade, _maxFishCount)
    METHODS(InitScene, RemoveEntity, GetTargetData, GetFishCount, GetIsEndGame)
}
DESCRIBE(DezoroRevo::Pembrovi::FishControll, Object) {
    VIEWS(Instance, GetIsEndGame, fishArmatures)
    STATE(_upFishList, _middleFishList, _downFishList, _maxSpeed, _maxAuto, _sceneData, mainFishEntity, _fishArmatures, _fishArmatureGo,
          _mainFishGo)
    METHODS(CreateFishScene, GetUpFishEntity, GetMiddleFishEntity, GetDownFishEntity, GetTargetData, GetFishArmature, GetMainFishArmature,
            ReturnFishArmature, ReturnMainFishArmature, ClearFishArmature, StopAllFish, ClearAll)
}
DESCRIBE(DezoroRevo::Pembrovi::FishGameTextManager, Component) {
    VIEWS(Instance)
    STATE(_poolTransform)
    METHODS(Init, GetFishGradeView, ReturnFishGradeView, Clear)
}

namespace DezoroRevo::Pembrovi {

// ---- the target ------------------------------------------------------------------------------------------------------------------

enum Target { Growth = 1, Count = 2 };  // any other number: all fish

void FishSceneData::InitScene(SharedRef<CsvFishScene> scene, int count) { *this = {scene, false, 0, 0, count}; }

void FishSceneData::RemoveEntity(SharedRef<FishEntity> entity) {
    ++_eatFishCount;
    _eatGrade += entity->initValue;
    const int target = _fishScen->targetValue;
    if (_fishScen->targetType == Target::Growth) _isEndGame |= _eatGrade >= target;
    else _isEndGame |= _eatFishCount >= (_fishScen->targetType == Target::Count ? target : _maxFishCount);
}

std::string FishSceneData::GetTargetData() const {
    const int target = _fishScen->targetValue;
    if (_fishScen->targetType == Target::Count) return Fill("需要吃掉：{0}/{1} ", _eatFishCount, target);
    if (_fishScen->targetType == Target::Growth) return Fill("需要成长值：{0}/{1}", _eatGrade, target);
    return Fill("吃掉全部鱼，还剩：{0}", GetFishCount());
}

// ---- fish to come ----------------------------------------------------------------------------------------------------------------

void FishControll::CreateFishScene(SharedRef<CsvFishScene> scene) {
    constexpr int MostOfAKind = 1000;
    ClearFishArmature();
    int total = 0;
    auto fill = [&](List<SharedRef<CsvFish>>& lane, const List<int>& pairs) {
        lane.clear();
        if (pairs.count() < 3) return;
        for (int i = 0; i + 1 < pairs.count(); i += 2) {
            auto fish = DataManager::Instance()->GetFishById(std::to_string(pairs[i]));
            if (!fish) throw Error(Format("level {} has an unknown fish: {}", scene->id, pairs[i]));
            for (int n = 0; n < Bounded(pairs[i + 1], MostOfAKind); ++n) {
                lane.Add(fish);
                total += 1 + std::max(fish->lifeTime, 0);
            }
        }
    };
    fill(_upFishList, scene->upFish);
    fill(_middleFishList, scene->middleFish);
    fill(_downFishList, scene->downFish);
    _maxSpeed = _maxAuto = total / 20 + 1;
    _sceneData.InitScene(scene, total);
}

SharedRef<FishEntity> FishControll::NextOf(List<SharedRef<CsvFish>>& lane, int storey) {
    if (lane.empty()) return nullptr;
    auto fish = std::make_shared<FishEntity>();
    fish->fishStorey = storey;
    fish->InitFromCsv(lane.Take(0));
    auto chance = [] { return Random::Range(-100, 100) < 0; };
    if (chance() && _maxSpeed > 0) {
        fish->initValue = int(float(fish->initValue) * 1.5f);
        fish->speed = int(float(fish->speed) * 1.5f);
        --_maxSpeed;
    } else if (chance() && _maxAuto > 0) {
        fish->isAuto = fish->timid = true;
        fish->initValue = int(float(fish->initValue) * 1.5f);
        --_maxAuto;
    }
    return fish;
}

// ---- fish objects ----------------------------------------------------------------------------------------------------------------

template<class T> static Ref<T> Borrow(std::map<std::string, List<Ref<T>>>& idle, const std::string& name) {
    auto found = idle.find(name);
    if (found == idle.end()) return {};
    auto fish = found->second.Take(0);
    if (found->second.empty()) idle.erase(found);
    fish->object->SetActive(true);
    fish->transform->localScale(Vector3::one);
    return fish;
}

template<class T> static Ref<T> MakeFish(const std::string& name, Ref<SceneObject>& holder, const char* holderName, Ref<Transform> parent) {
    auto prefab = FishSourceManager::Instance()->GetFishSceneObject(name);
    if (!prefab) return {};
    if (!holder) holder = CreateObject(holderName, parent);
    return Instantiate(prefab, holder->transform)->template AddComponent<T>();
}

Ref<FishArmature> FishControll::GetFishArmature(const std::string& moduleName, Ref<Transform> parent) {
    auto fish = Borrow(_fishDictionary, moduleName);
    if (!fish) fish = MakeFish<FishArmature>(moduleName, _fishArmatureGo, "FishArmatureGo", parent);
    if (!fish) return {};
    fish->BindingFishGradView(FishGameTextManager::Instance()->GetFishGradeView());
    _fishArmatures.Add(fish);
    return fish;
}
Ref<MainFish> FishControll::GetMainFishArmature(const std::string& moduleName, Ref<Transform> parent) {
    auto fish = Borrow(_mainFishDictionary, moduleName);
    if (!fish) fish = MakeFish<MainFish>(moduleName, _mainFishGo, "MainFishGo", parent);
    if (fish) fish->GetComponentInChildren<Armature>()->sortingOrder = 1;
    return fish;
}

void FishControll::ReturnFishArmature(Ref<FishArmature> fish) {
    if (!fish) return;
    if (auto figure = fish->armatureComponent) {
        figure->Stop(AnimationNameConst::stand);
        figure->sortingOrder = 0;
    }
    _fishDictionary[fish->fishEntity->name].Add(fish);
    fish->object->SetActive(false);
    FishGameTextManager::Instance()->ReturnFishGradeView(fish->UnBindingFishGradeView());
    if (_fishArmatures.Remove(fish)) _sceneData.RemoveEntity(fish->fishEntity);
}
void FishControll::ReturnMainFishArmature(Ref<MainFish> fish) {
    if (!fish) return;
    _mainFishDictionary[fish->fishEntity->name].Add(fish);
    fish->object->SetActive(false);
}
void FishControll::ClearFishArmature() {
    while (!_fishArmatures.empty()) ReturnFishArmature(_fishArmatures.Take(0));
}
void FishControll::StopAllFish() {
    for (auto& fish : _fishArmatures) fish->Stop();
}
void FishControll::ClearAll() {
    ClearFishArmature();
    _fishDictionary.clear();
    _mainFishDictionary.clear();
}

// ---- numbers ---------------------------------------------------------------------------------------------------------------------

void FishGameTextManager::Init(Ref<Transform> tf) {
    if (_textPool) return;
    _poolTransform = tf;
    _textPool = std::make_shared<Utilities::SceneObjectPool>(tf);
    _textPool->SetTarget(FishSourceManager::Instance()->GetFishTextGrade());
}
Ref<FishGradeView> FishGameTextManager::GetFishGradeView() {
    if (!_textPool || !FishSourceManager::Instance()->GetFishTextGrade()) return {};
    auto view = _textPool->GetObject(_poolTransform);
    view->transform->localRotation({});
    return view->GetComponent<FishGradeView>();
}
void FishGameTextManager::ReturnFishGradeView(Ref<SceneObject> view) {
    if (view && _textPool) _textPool->ReturnObject(view);
}
void FishGameTextManager::Clear() {
    if (_textPool) _textPool->Clear();
    _textPool = nullptr;
}

}
