#include "framework/core/GameSchemeProxy.h"

DESCRIBE(Dravo::Common::GameSchemeProxy) { STATICS(OnGetLang, OnGetUseLang, OnTranslateGameObject, OnSetFontSize) }
DESCRIBE(Dravo::Common::GameSchemeProxy::Lang) { METHODS(Get, GetUseLang) }
DESCRIBE(Dravo::Common::GameSchemeProxy::LangUtil) { METHODS(TranslateGameObject, SetFontSize) }

namespace Dravo::Common {
using namespace engine;

decltype(GameSchemeProxy::OnGetLang) GameSchemeProxy::OnGetLang;
decltype(GameSchemeProxy::OnGetUseLang) GameSchemeProxy::OnGetUseLang;
decltype(GameSchemeProxy::OnTranslateGameObject) GameSchemeProxy::OnTranslateGameObject;
decltype(GameSchemeProxy::OnSetFontSize) GameSchemeProxy::OnSetFontSize;
// The scripts that filled the slots go with their state.
static const AtStage stopping(Stage::Stopping, [] {
    GameSchemeProxy::OnGetLang = {}, GameSchemeProxy::OnGetUseLang = {};
    GameSchemeProxy::OnTranslateGameObject = {}, GameSchemeProxy::OnSetFontSize = {};
});

GameSchemeProxy::Text GameSchemeProxy::Lang::Get(int key, Text lang, Text defaultString) {
    return OnGetLang ? OnGetLang(key, lang, defaultString) : Text();
}
GameSchemeProxy::Text GameSchemeProxy::Lang::GetUseLang() { return OnGetUseLang ? OnGetUseLang() : Text(); }
void GameSchemeProxy::LangUtil::TranslateGameObject(Ref<SceneObject> object) { OnTranslateGameObject.Try(object); }
void GameSchemeProxy::LangUtil::SetFontSize(Ref<SceneObject> object) { OnSetFontSize.Try(object); }

}
