// Reads the lists of friends and of messages that Java hands over. What is no such record is left out.
#pragma once

#include <jni.h>

#include <optional>
#include <vector>

#include "state/friend_records.h"

// Nothing when the record's class or one of its fields is missing.
std::optional<std::vector<friendsdata>> readFriends(JNIEnv* env, jobject list);
std::optional<std::vector<Messagerequestscell>> readMessages(JNIEnv* env, jobject list);
