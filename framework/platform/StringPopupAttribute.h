#pragma once
#include "engine/core/describe.h"

// Marks a text field that an editor offers as a choice: among given texts, or those that a method returns.
struct StringPopupAttribute {
    explicit StringPopupAttribute(engine::List<std::string> options) : _displayedOptions(std::move(options)) {}
    StringPopupAttribute(engine::Class& type, const std::string& methodOwnPath, const std::string& methodName);

    engine::List<std::string> _displayedOptions;
    const engine::Method* displayedGetFnc = nullptr;
    std::string methodOwnPath;  // where that method's owner is found
};
