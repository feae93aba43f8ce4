#include "app/storage.h"

#include "app/kit/kit.h"
#include "state/database.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int mostRefusals = 3;
constexpr float retrySeconds = 2;
constexpr int warningTag = 10092, warningOrder = 100000;

DatabaseHelper& database() { return *DatabaseHelper::getSingleton(); }

// What can be out of reach. Its refusals are counted by empty files of this name: a full disk still has room for them.
constexpr const char *theSettings = "refused", *theDatabase = "refusedDatabase";

std::string refusalMark(const char* cause, int number) { return files::writable() + cause + std::to_string(number); }

int refusals(const char* cause) {
  int count = 0;
  while (count < mostRefusals && files::exists(refusalMark(cause, count + 1))) ++count;
  return count;
}

void forgetRefusals() {
  for (const char* cause : {theSettings, theDatabase}) {
    for (int number = refusals(cause); number > 0; --number) files::remove(refusalMark(cause, number));
  }
}

// While it is there, the database is no reason to refuse again.
std::string withoutDatabaseMark() { return files::writable() + "withoutDatabase"; }

// Nothing when all is within reach. The database asks the settings how far the player has got, so they come first.
const char* outOfReach() {
  if (store::isOutOfReach()) return theSettings;
  return files::exists(withoutDatabaseMark()) || database().prepareFile() ? nullptr : theDatabase;
}

bool isFailing() { return store::isFailing() || database().isWithoutFile() || store::has(key::unwrittenWins); }

void addWarning(Scene* scene) {
  const Size size{view::size().w, 16};
  Node* strip = scene->add(make<ColourLayer>(opaque(colour::berry), size), warningOrder, warningTag);
  strip->position = {0, MultiResolutionData::rightBottom(size, {}).y - size.h / 2};
  HelperAdd::addText(strip, strip->centre(), localisedText(text::cannotSave),
                     {.size = 10, .shrinkTo = {size.w - 10, 0}});
}

}  // namespace

bool openStorage() {
  if (const char* cause = outOfReach()) {
    const int refused = refusals(cause);
    if (refused == mostRefusals) {
      store::giveUpUnreadable();
    } else if (files::append(refusalMark(cause, refused + 1), "")) {
      log("The launch is refused: the player's files are out of reach");
      return false;
    }
  }
  if (!database().prepareFile()) database().doWithoutFile();
  if (store::isOutOfReach()) return true;  // the next launch is not refused either
  forgetRefusals();
  database().isWithoutFile() ? files::append(withoutDatabaseMark(), "") : files::remove(withoutDatabaseMark());
  return true;
}

void writeWhatIsDue() {
  database().writeDueWins();
  SharedGameData::writeDueMail();
  store::flush();
}

void watchStorage(Scene* scene) {
  const auto watch = [scene](float) {
    SharedGameData::writeDueMail();
    if (isFailing()) writeWhatIsDue();
    scene->remove(warningTag);
    if (isFailing()) addWarning(scene);
  };
  scene->every(retrySeconds, watch, "storage");
}
