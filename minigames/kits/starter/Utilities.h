#pragma once
#include "engine/draw/screen.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/starter/Singletons.h"

namespace starter {

// How far a finger goes on this screen, measured against one of 750 × 1334 pixels at 326 to the inch.
template<class Game> struct Utils {
    static inline float screenTouchLimit = 1000;

    static bool isDPIAvailable() { return Screen::dpi > 100 && Screen::dpi < 1500; }
    static float GetScreenTouchMultiplier() { return isDPIAvailable() ? 326 / Screen::dpi : 1334 / float(Screen::height); }
    static float GetScreenTouchLimit(bool recalculate = false, float fps = 60) {
        if (recalculate && isDPIAvailable())
            screenTouchLimit = 60 / fps * 150 / ((float(Screen::height) / Screen::dpi / 2.3006134f - 1) * 0.66f + 1);
        else if (recalculate) screenTouchLimit = 1000;
        return std::max(screenTouchLimit, 75.f);
    }
    static bool IsInLayerMask(Ref<SceneObject> obj, int mask) { return (mask & (1 << obj->layer)) > 0; }
};

// Holds the level's loader, and loads assets of one kind through it.
template<class Game> class ResMgr : public Singleton<ResMgr<Game>> {
public:
    void SetLoadFun(tq::Loader loader) { mLoader = std::move(loader); }
    const tq::Loader& Loader() const { return mLoader; }

    // The answer is none for an asset of another kind. No progress is told.
    template<class T> void LoadAsync(const std::string& path, Callback<void(Ref<T>)> callBack = {}, Callback<void(float)> = {}) {
        LogInfo(path);
        mLoader(path, [callBack](Ref<Object> asset) { callBack.Try(As<T>(asset)); });
    }

private:
    tq::Loader mLoader;
};

// Knows whether it has been destroyed.
class BaseEntity : public Component {
public:
    void OnDestroy() override { _destroyed = true; }

protected:
    bool _destroyed = false;
};

}
