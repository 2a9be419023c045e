#pragma once
#include "engine/core/describe.h"

// Events that sender and listener know only by name, each with a value to read beside it. All is forgotten when the engine stops.
namespace engine::EventManager {

Event<>& Listeners(const std::string& name);
void EmitEvent(const std::string& name);  // calls them at once
void SetData(const std::string& name, Value data);
Value GetData(const std::string& name);

}
