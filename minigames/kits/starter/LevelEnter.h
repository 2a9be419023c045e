#pragma once
#include "minigames/host/components/ScrollRectItem.h"
#include "minigames/kits/starter/Singletons.h"

namespace starter {

// A developer's screen: the level's number and a column of buttons. A game derives its own from it:
//     class LevelEnter : public starter::LevelEnter {};
class LevelEnter : public Component {
public:
    using Actions = std::vector<std::pair<std::string, Callback<void()>>>;         // label and what a click does, in order
    Ref<UI::UGUIExtendMini::ScrollRectItem> itemList;          // "Btns", "Item" and "levelName"

    void Init(int levelId, const Actions& btnNames);
};

// Where the finger or mouse is, and what it does. The mouse is asked first.
struct GameInputManager {
    static bool IsClickTouch();
    static Vector3 TouchPostion();
    static bool IsTouchBegin();
    static bool IsTouchEnd();
    static bool IsTouchMoveing();
    static bool IsTouchedUI();
    static float GetAxisX();
    static float GetAxisY();
    static float GetMouseScrollWheel();
    static bool IsDoubleDrag();
    static bool IsSingleDrag();
    static bool IsTouchMoved() { return GetAxisX() != 0 || GetAxisY() != 0; }
};

// Holds the host's loader, and loads assets of one kind through it.
template<class Game> class ResMgr : public Singleton<ResMgr<Game>> {
public:
    using LoaderFunction = Callback<void(std::string, Callback<void(Ref<Object>)>)>;
    LoaderFunction mLoader;

    void SetLoadFun(LoaderFunction loader) { mLoader = std::move(loader); }
    const LoaderFunction& Loader() const { return mLoader; }
    template<class T> void LoadAsync(const std::string& path, Callback<void(Ref<T>)> callBack = {}, Callback<void(float)> = {}) {      // no progress is told
        LogInfo(path);
        mLoader(path, [callBack](Ref<Object> asset) { callBack.Try(As<T>(asset)); });
    }
};

// Loads a scene and says when it is there.
class GameUtil : public SingletonMonoBehaviorAutoCreateNoDestroy<GameUtil> {
public:
    Callback<void()> m_loadSceneCallback;
    void LoadScene(const std::string& name, Callback<void()> callback = {});

private:
    void LoadSceneCallback(Ref<Scene> scene);
};

}
