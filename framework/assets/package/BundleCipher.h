#pragma once

#include <string>
#include <string_view>

// Bundles that must not be read by everybody, above all the scripts, lie encrypted in every source: AES-256-CBC with
// PKCS#7 padding. The key is the MD5 of the pass phrase as 32 characters, the vector 16 characters out of the MD5 of the
// bundle's name. Any thread may call these; each call has a cipher context of its own.
namespace Dravo::Base {

const std::string& UpdateConfigEncryptKey();  // never to be logged

std::string EncryptBundle(std::string_view bytes, std::string_view bundle);
std::string DecryptBundle(std::string_view bytes, std::string_view bundle);  // throws Error on a wrong key or a damaged file

// The update description of a package that stores it under another name: the same over its UTF-16 text.
std::string EncryptDescription(const std::string& json, std::string_view fileName);
std::string DecryptDescription(std::string_view bytes, std::string_view fileName);

}
