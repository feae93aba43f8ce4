// The client of the analytics service: signed reports, which wait in the key-value store while they cannot be
// delivered. May be called from any thread.
#pragma once

#include <string>

class Telvo {
 public:
  // Reports (telvo.cpp)
  static void reportAppStarted();
  static void sessionStarted();
  static void sessionEnded();
  static void logJsonEvent(const std::string& json);
  static void logPurchase(const std::string& item, const std::string& price, const std::string& currency,
                          const std::string& transactionId, const std::string& receipt);
  static void saveAttribution(const std::string& attribution);
  static void logAppEvent(const char* name);

  static const char* getToken();
  static const char* getSecret();
  static const char* getPlatform() { return "android"; }
  static std::string getDeviceId();
  static std::string getAdvertisingId();
  static std::string getLanguageAndLocale();
  static bool isConnected();
  static std::string url_encode(const std::string& text);

  // Delivery (telvo_queue.cpp)
  static void performRequest(const std::string& url, const std::string& body);
  static void storeRequest(const std::string& url, const std::string& body);
  static void checkStoredRequests();  // sends the newest that waits
};

// Without all three, and an address that begins with "https://", nothing is reported. Set by the build, or by tests.
struct AnalyticsService {
  std::string address, token, secret;
};
extern AnalyticsService& analyticsService;
