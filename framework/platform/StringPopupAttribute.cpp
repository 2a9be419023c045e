#include "framework/platform/StringPopupAttribute.h"

StringPopupAttribute::StringPopupAttribute(engine::Class& type, const std::string& ownPath, const std::string& methodName)
    : displayedGetFnc(type.Ready().FindMethod(methodName)) {
    if (displayedGetFnc) methodOwnPath = ownPath;
    else engine::LogError(engine::Format("No Such Method :{} for {}", methodName, type.name ? type.name : ""));
}
