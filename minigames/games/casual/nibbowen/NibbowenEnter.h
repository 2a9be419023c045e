#pragma once
#include "minigames/host/GameEntry.h"

namespace NibbowenEnter {
using namespace engine;

// The entry of the bubble shooter that frees cubs. The levels' texts, the menus and the sounds are loaded once, and kept until Close; a
// level is a new copy of the game's template.
class NibbowenEnter : public tq::GameEntry, public tq::Singleton<NibbowenEnter> {
public:
    bool isInFirstLoading = false;  // what is kept has been asked for
    bool isInvalid = false;         // and has not all arrived: the host's calls are dropped
    std::map<int, std::string> levelStringDic;
    Ref<SceneObject> nibbowenManangerObject, MenuObject, MusicObject, SoundObject, LeveleditorBaseObject;
    Ref<SceneObject> tempInstanceObjects;  // effects, and bubbles that have left the field

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    bool windowOpen() const override;
    bool manyFingers() const override { return true; }  // a thumb may rest on the glass
    bool hasPauseScreen() const override { return true; }
    bool winOutlivesFail() const override { return true; }
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Fail() override {
        if (Ready()) GameEntry::Fail();
    }
    void Suspend() override;
    void Close() override;

    void Finish(int score, bool bWin);
    void SetRender(bool bShow);
    void LoadRes(const std::string& res, std::function<void(Ref<Object>)> callback) { Load<Object>(res, std::move(callback)); }
    void InsertTempPool(Ref<SceneObject> obj);
    std::string GetLevelMapText(int level) const;
    int GetStage() const { return 3; }

protected:
    void EndPlay() override;
    void TearDown() override;
    List<Value> FinishValues(bool won) const override { return {0, won, 0}; }

private:
    bool Ready() const { return open() && !isInvalid; }
    void FirstLoad();
    void Arrived();
    void StartLevel();

    int missing_ = 0;  // of the first load
};

}
