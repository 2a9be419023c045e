#include "framework/core/GameSchemeProxy.h"
#include "engine/core/begins-anew.h"

DESCRIBE(Dravo::Common::GameSchemeProxy) { STATICS(OnGetLang, OnGetUseLang, OnTranslateGameObject, OnSetFontSize) }
DESCRIBE(Dravo::Common::GameSchemeProxy::Lang) { METHODS(Get, GetUseLang) }
DESCRIBE(Dravo::Common::GameSchemeProxy::LangUtil) { METHODS(TranslateGameObject, SetFontSize) }

namespace Dravo::Common {
using namespace engine;

decltype(GameSchemeProxy::OnGetLang) GameSchemeProxy::OnGetLang;
decltype(GameSchemeProxy::OnGetUseLang) GameSchemeProxy::OnGetUseLang;
decltype(GameSchemeProxy::OnTranslateGameObject) GameSchemeProxy::OnTranslateGameObject;
decltype(GameSchemeProxy::OnSetFontSize) GameSchemeProxy::OnSetFontSize;
static const BeginsAnew slots(GameSchemeProxy::OnGetLang, GameSchemeProxy::OnGetUseLang, GameSchemeProxy::OnTranslateGameObject,
                              GameSchemeProxy::OnSetFontSize);

GameSchemeProxy::Text GameSchemeProxy::Lang::Get(int key, Text lang, Text defaultString) {
    REPLACEABLE_STATIC(Get, key, lang, defaultString);
    return OnGetLang ? OnGetLang(key, lang, defaultString) : Text();
}
GameSchemeProxy::Text GameSchemeProxy::Lang::GetUseLang() {
    REPLACEABLE_STATIC(GetUseLang);
    return OnGetUseLang ? OnGetUseLang() : Text();
}
void GameSchemeProxy::LangUtil::TranslateGameObject(Ref<SceneObject> object) {
    REPLACEABLE_STATIC(TranslateGameObject, object);
    OnTranslateGameObject.Try(object);
}
void GameSchemeProxy::LangUtil::SetFontSize(Ref<SceneObject> object) {
    REPLACEABLE_STATIC(SetFontSize, object);
    OnSetFontSize.Try(object);
}

}
