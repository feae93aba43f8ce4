// The reports: their fields and their signature.
#include "platform/telvo.h"

#include <map>
#include <string_view>

#include "platform/analytics.h"
#include "platform/sha1.h"
#include "platform/sync_interface.h"

// Never torn down: Java threads may report while the process ends.
AnalyticsService& analyticsService = *new AnalyticsService{ANALYTICS_ADDRESS, ANALYTICS_TOKEN, ANALYTICS_SECRET};

namespace {

using Fields = std::map<std::string, std::string>;  // sent and signed in the order of the keys

// Keeps the characters that `stays` accepts and writes every other byte as a percent sign and two
// capital hex digits. It works on bytes, so a UTF-8 letter of two bytes becomes two escapes.
std::string percentEncoded(const std::string& text, bool (*stays)(char)) {
  std::string encoded;
  for (const char letter : text) {
    // Where `char` is signed, a byte such as 0xE9 is negative, and shifting it would give a
    // negative index into `digits`.
    const auto byte = static_cast<unsigned char>(letter);
    constexpr const char* digits = "0123456789ABCDEF";
    encoded += stays(letter) ? std::string{letter} : std::string{'%', digits[byte >> 4], digits[byte & 15]};
  }
  return encoded;
}

// Only what would end the field, or be read as something else.
std::string formValue(const std::string& text) {
  // "a&b" becomes "a%26b". A plus sign must be escaped because form decoding reads it as a space,
  // and a percent sign because it begins an escape.
  return percentEncoded(text, [](char letter) { return letter != '%' && letter != '&' && letter != '+'; });
}

// Joins the raw values, without their names, between two copies of the secret and hashes the
// whole. The values go in as they are before encoding, in the order of the map's keys, so renaming
// a field can change the digest by moving its value.
std::string analyticsAuthDigest(const Fields& fields) {
  std::string text = Telvo::getSecret();
  for (const auto& [name, value] : fields) text += value;
  text += Telvo::getSecret();
  // 40 hex digits and the terminating zero that `print_hex` adds by default.
  char digest[41];
  sha1().add(text.data(), uint32_t(text.size())).finalize().print_hex(digest);
  return digest;
}

bool serviceIsSet() {
  // Binds by reference, so the strings are not copied.
  const auto& [address, token, secret] = analyticsService;
  return address.starts_with("https://") && !token.empty() && !secret.empty();
}

// Takes the fields by value because it adds four of its own, which replace any of the same name
// from the caller. They must be in before the digest is taken, since it covers them too.
void report(const char* path, Fields fields = {}) {
  if (!serviceIsSet()) return;
  fields["advertising_id"] = Telvo::getAdvertisingId();
  fields["device_id"] = Telvo::getDeviceId();
  fields["platform"] = Telvo::getPlatform();
  fields["token"] = Telvo::getToken();
  std::string body;
  for (const auto& [name, value] : fields) {
    // The first field gets no "&". The receipt is escaped down to letters, digits and "-._~",
    // while other values lose only the three characters that `formValue` names.
    body += (body.empty() ? "" : "&") + name + "=" + (name == "receipt" ? Telvo::url_encode(value) : formValue(value));
  }
  // The query opened here matters to `storeRequest`, which appends "&t=" to the address of a
  // report that has to wait.
  Telvo::performRequest(analyticsService.address + path + "?auth=" + analyticsAuthDigest(fields), body);
}

}  // namespace

void Telvo::reportAppStarted() {
  report("save_player.php",
         {{"locale", getLanguageAndLocale()}, {"version", SyncInterface::getSingleton()->getGameVersion()}});
}

void Telvo::sessionStarted() { report("session_started.php"); }
void Telvo::sessionEnded() { report("session_ended.php"); }
void Telvo::logJsonEvent(const std::string& json) { report("log_json_event.php", {{"event_json", json}}); }

void Telvo::logPurchase(const std::string& item, const std::string& price, const std::string& currency,
                        const std::string& transactionId, const std::string& receipt) {
  report("log_purchase.php", {{"item", item},
                              {"price", price},
                              {"currency", currency},
                              {"transaction_id", transactionId},
                              {"receipt", receipt}});
}

void Telvo::saveAttribution(const std::string& attribution) {
  report("attribute_user.php", {{"attribution", attribution}});
}

// A null name is sent as an empty one, because building a `std::string` from null is undefined.
void Telvo::logAppEvent(const char* name) { report("log_event.php", {{"event_name", name ? name : ""}}); }

// The pointer belongs to `analyticsService` and holds only until that string is changed.
const char* Telvo::getToken() { return analyticsService.token.c_str(); }
const char* Telvo::getSecret() { return analyticsService.secret.c_str(); }
std::string Telvo::getDeviceId() { return AnalyticsManagerV2::getSingleton()->GetDeviceId(); }
std::string Telvo::getAdvertisingId() { return AnalyticsManagerV2::getSingleton()->GetAdvertisingIdentifier(); }
std::string Telvo::getLanguageAndLocale() { return AnalyticsManagerV2::getSingleton()->GetLanguageAndLocale(); }
bool Telvo::isConnected() { return SyncInterface::getSingleton()->isNetworkAvailable(); }

std::string Telvo::url_encode(const std::string& text) {
  return percentEncoded(text, [](char letter) {
    // The ranges are spelled out so that the result does not hang on the locale, as `isalnum`
    // would. A space is not among them and becomes "%20".
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9') ||
           std::string_view("-._~").find(letter) != std::string_view::npos;
  });
}
