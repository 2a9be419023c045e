#pragma once
#include "minigames/games/action/pembrovi/Fish.h"
#include "minigames/games/action/pembrovi/Toolbox.h"

namespace DezoroRevo::Pembrovi {

// How near the player is to the level's target.
struct FishSceneData {
    SharedRef<CsvFishScene> _fishScen;
    bool _isEndGame = false;
    int _eatFishCount = 0;
    int _eatGrade = 0;      // the sum of what the eaten fish counted
    int _maxFishCount = 0;  // all there are, with those that will come back

    void InitScene(SharedRef<CsvFishScene> scene, int count);
    void RemoveEntity(SharedRef<FishEntity> entity);  // eaten
    std::string GetTargetData() const;
    int GetFishCount() const { return _maxFishCount - _eatFishCount; }
    bool GetIsEndGame() const { return _isEndGame; }
};

// All fish of a level: those still to come, those that swim, and the idle objects of each template.
class FishControll : public Object, public tq::Singleton<FishControll> {
public:
    List<SharedRef<CsvFish>> _upFishList, _middleFishList, _downFishList;  // still to come, by lanes
    int _maxSpeed = 0, _maxAuto = 0;                                       // how many more of them may be fast, and may flee
    FishSceneData _sceneData;
    SharedRef<FishEntity> mainFishEntity;  // the player's

    List<Ref<FishArmature>> _fishArmatures;  // that swim, the oldest first
    std::map<std::string, List<Ref<FishArmature>>> _fishDictionary;
    std::map<std::string, List<Ref<MainFish>>> _mainFishDictionary;
    Ref<SceneObject> _fishArmatureGo, _mainFishGo;  // the parents of both kinds

    void CreateFishScene(SharedRef<CsvFishScene> scene);
    SharedRef<FishEntity> GetUpFishEntity() { return NextOf(_upFishList, 1); }  // none: there are no more
    SharedRef<FishEntity> GetMiddleFishEntity() { return NextOf(_middleFishList, 2); }
    SharedRef<FishEntity> GetDownFishEntity() { return NextOf(_downFishList, 3); }
    std::string GetTargetData() const { return _sceneData.GetTargetData(); }
    bool GetIsEndGame() const { return _sceneData.GetIsEndGame(); }

    const List<Ref<FishArmature>>& fishArmatures() const { return _fishArmatures; }
    Ref<FishArmature> GetFishArmature(const std::string& moduleName, Ref<Transform> parent);  // with a number; none: no such template
    Ref<MainFish> GetMainFishArmature(const std::string& moduleName, Ref<Transform> parent);
    void ReturnFishArmature(Ref<FishArmature> fish);  // one that still swam counts as eaten
    void ReturnMainFishArmature(Ref<MainFish> fish);
    void ClearFishArmature();
    void StopAllFish();
    void ClearAll();

private:
    SharedRef<FishEntity> NextOf(List<SharedRef<CsvFish>>& lane, int storey);
};

// Lends the numbers.
class FishGameTextManager : public Common::MonoSingleton<FishGameTextManager> {
public:
    std::shared_ptr<Utilities::SceneObjectPool> _textPool;
    Ref<Transform> _poolTransform;

    void Init(Ref<Transform> tf);
    Ref<FishGradeView> GetFishGradeView();
    void ReturnFishGradeView(Ref<SceneObject> view);
    void Clear();
};

}
