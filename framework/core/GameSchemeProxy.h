#pragma once
#include "engine/core/scene.h"

namespace Dravo::Common {

// Through these slots, which scripts fill, native code asks for the main game's texts.
struct GameSchemeProxy {
    using Text = std::optional<std::string>;
    static engine::Callback<Text(int langId, Text lang, Text defaultString)> OnGetLang;
    static engine::Callback<Text()> OnGetUseLang;
    static engine::Callback<void(engine::Ref<engine::SceneObject>)> OnTranslateGameObject;
    static engine::Callback<void(engine::Ref<engine::SceneObject>)> OnSetFontSize;

    struct Lang {
        static Text Get(int key, Text lang = {}, Text defaultString = {});  // none while the slot is empty
        static Text GetUseLang();
    };
    struct LangUtil {
        static void TranslateGameObject(engine::Ref<engine::SceneObject> object);
        static void SetFontSize(engine::Ref<engine::SceneObject> object);
    };
};

}
