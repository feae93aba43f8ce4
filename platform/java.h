// Calls to the application's Java side, from any thread. Class, object and method are looked up anew for every call,
// and the signature follows from the arguments. No reference and no exception outlasts a call.
//   java::call(java::activity, "inAppBuyProduct", {productId});
//   bool ready = java::ask<bool>(java::activity, "isRewardVideoReady").value;
#pragma once

#include <initializer_list>
#include <string>
#include <variant>
#include <vector>

namespace java {

enum Receiver { activity, activityClass, socialManager, newMailDelegate, soundClass };
enum Outcome { done, noReceiver, noMethod, threw };

using Argument = std::variant<bool, int, float, std::string, std::vector<int>, std::vector<std::string>>;
using Arguments = std::initializer_list<Argument>;

template <class T>
struct Answer {
  T value{};  // stays so unless the call was done
  Outcome outcome = done;
};

Outcome call(Receiver receiver, const char* method, Arguments arguments = {});
template <class T>  // bool, int or std::string
Answer<T> ask(Receiver receiver, const char* method, Arguments arguments = {});
bool canCall(Receiver receiver, const char* method, Arguments arguments = {});

}  // namespace java
