#include "framework/update/tools/ObjEx.h"

#include "framework/util/StringEx.h"

using namespace engine;

DESCRIBE(ObjEx) { OVERLOAD(Print, void(const List<Value>&)) }

void ObjEx::Print(const List<Value>& values) { Dravo::Base::StringEx::print(values); }
