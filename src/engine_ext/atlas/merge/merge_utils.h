// What the parts of the texture merger share: its switch and its folder, sets of characters, and sets of names.
#pragma once

#include "platform/base/json.h"

#include <set>

namespace mtp {

inline bool __TextureBatchService_Enable = true;

std::string prepareMergeFolder(); // creates it, puts it on the search paths, and gives its path with a final "/"
std::string pageNameOfFont(const std::string& fontFile);

// --- Characters -------------------------------------------------------------------------------------------------------
using CodePoints = std::set<char32_t>;
bool isValidUtf8(const std::string& text);
void stringInsertToUtf32CodePoint(const std::string& text, CodePoints& set); // of a malformed text only the ASCII bytes
std::string codePointSetToUtf8String(const CodePoints& set);
bool isInCharSet(const std::string& text, const CodePoints& set);
bool isInCharSet(const std::string& text, const std::string& characters);

// --- Sheets and their frames ------------------------------------------------------------------------------------------
using Names = std::set<std::string>;
using NameSets = std::map<std::string, Names>;
Names getSpriteFramesNamesFromPlistFile(const std::string& plist);
std::string getExistTextureFullPathOfPlistName(const std::string& plist); // empty when there is none

// Each adds to the first; the first two answer whether that has grown.
bool merge2SetFromSet(Names& names, const Names& more);
bool merge2MapFromMap(NameSets& sets, const NameSets& more);
void merge2MapFromMap_2(std::map<std::string, NameSets>& areas, const std::map<std::string, NameSets>& more);
NameSets getPlistFrames(const std::map<std::string, NameSets>& areas); // of all of them together

Names namesOf(const json11::Json& list);
void readJson2Map(const json11::Json& object, NameSets& sets); // members that are no lists are skipped
json11::Json serializeMap2Json(const NameSets& sets);

std::string ProtobufString2Base64String(const std::string& bytes);
std::string Base64String2ProtobufString(const std::string& text); // empty when it is malformed

}
