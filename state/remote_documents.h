// What the readers of the downloaded documents share. For the state's own use.
#pragma once

#include <rapidjson/document.h>

#include <string_view>

// The object of this name in the document, or null when the text is no such document.
const rapidjson::Value* parseDocument(rapidjson::Document& document, std::string_view text, const char* member);

// Which of several variants the player gets.
size_t playersVariant(size_t variants);
