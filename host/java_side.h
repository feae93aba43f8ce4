// The stand-in for the phone's application (java/), in a Java machine inside this process. The machine is started when
// the first stand-in is made, and checks every use of JNI. Whatever goes wrong on that side is thrown as a StepError.
#pragma once

#include <string>
#include <vector>

class JavaSide {
 public:
  explicit JavaSide(const std::string& folder);  // where it keeps pictures, its settings and the cloud
  ~JavaSide();                                   // the game is without a Java side again
  JavaSide(const JavaSide&) = delete;

  void startProcess();  // before the game's launch
  void endProcess();    // answers that were not given yet never come
  void frame();         // gives the answers that are due

  std::string tell(const std::string& words);  // as the step `java`; returns the result of a `call`
  std::vector<std::string> takeCalls();        // since the last time, each as "inAppBuyProduct gems01"

  static inline std::string moreClasses;  // for tests: a jar to be known besides, if set before the machine starts
};
