/*
 * Checks the mailbox kept in requests.plist: how messages are added, spent as lives, filtered, and
 * saved from a file that is damaged or out of reach. deliver adds a batch, and names reads the box
 * back as a string of short names, which shows content and order at once. Changes that the file
 * cannot take wait in stored keys until writeDueMail can bring them in.
 */
#include <filesystem>

#include "economy/lives.h"
#include "tests/stage/no_descriptors.h"
#include "tests/state/player.h"

using namespace stage;

namespace {

struct Mailbox : Game {
  static Messagerequestscell message(std::string name, const char* type, bool received, std::string from = "friend") {
    // The id has characters that XML must escape, so it shows whether they survive writing and
    // reading.
    return {name, "me.png", from, type, "id <&> \"'", received};
  }
  void deliver(std::vector<Messagerequestscell> messages) {
    std::vector<Messagerequestscell*> records;
    // These pointers lead into the parameter and are valid only until deliver returns.
    for (auto& message : messages) records.push_back(&message);
    SharedGameData::insertMessagerequestscell(records);
  }
  std::string names() {
    std::string names;
    // The records read belong to the caller, who has to delete them.
    for (auto* message : SharedGameData::readMessagerequestscell()) {
      names += message->name;
      delete message;
    }
    return names;
  }
};

TEST_F(Mailbox, NewMessagesGoInFront) {
  EXPECT_EQ(names(), "");
  EXPECT_FALSE(files::exists(inFolder("requests.plist")));
  deliver({message("a", request_kind::life, true), message("b", request_kind::key, false)});
  deliver({message("c", request_kind::life, true, "tin")});
  EXPECT_EQ(names(), "cab");
  // Drops a and b, which are from friend, and keeps c, which is from tin.
  SharedGameData::filterMessageRequestFileLogOut();
  EXPECT_EQ(names(), "c");
  auto left = SharedGameData::readMessagerequestscell();
  EXPECT_EQ(left[0]->objectid, "id <&> \"'");
  EXPECT_TRUE(left[0]->isreceived);
  delete left[0];
}

TEST_F(Mailbox, LifeGiftsFillTheRoomThatThereIs) {
  deliver({message("a", request_kind::life, true), message("b", request_kind::key, true),
           message("c", request_kind::life, true), message("d", request_kind::life, false),
           message("e", request_kind::life, true), message("f", "torvellanglimmertrove:lifetime", true)});
  // b is a key, d was not received and f is of another kind. With two lives missing, a and c are
  // used up and e stays for later.
  EXPECT_EQ(SharedGameData::getLivesOfMailbox(), 3);
  auto& lives = *LivesCounter::getSingleton();
  for (int i = 0; i < 2; ++i) lives.deductLive();
  SharedGameData::useLivesOfMailbox();
  EXPECT_EQ(lives.getRemainingLives(), 5);
  EXPECT_EQ(names(), "bdef");
  SharedGameData::useLivesOfMailbox();
  EXPECT_EQ(names(), "bdef");
}

TEST_F(Mailbox, WhatCannotBeReadIsKept) {
  files::write(inFolder("requests.plist"), "<plist><dict><key>requests");
  deliver({message("a", request_kind::life, true)});
  EXPECT_EQ(names(), "a");
  EXPECT_EQ(files::read(inFolder("requests.plist.broken")), "<plist><dict><key>requests");

  if (NoDescriptors::possible) {
    {
      // While this exists the file cannot be read. The filter would drop a, but must not act on a
      // box it has not seen. The delivery waits and is joined once, as reading twice shows.
      NoDescriptors none;
      SharedGameData::filterMessageRequestFileLogOut();
      deliver({message("b", request_kind::life, true), message("c", request_kind::key, true)});
    }
    EXPECT_EQ(names(), "bca");
    EXPECT_EQ(names(), "bca");
  }

  // Neither a bare string nor a record whose name is no string becomes a message.
  files::writeList(inFolder("requests.plist"), Dict{{"requests", Array{std::string("?"), Dict{{"name", true}}}}});
  EXPECT_EQ(names(), "");
}

TEST_F(Mailbox, DamageCostsOnlyWhatItHits) {
  for (const auto& [hit, left] :
       {std::pair{"requests", "abc"}, {"</dict>", "abc"}, {"type", "bc"}, {"</plist", "abc"}}) {
    SharedGameData::deleteMessagerequestcellFile();
    deliver({message("a", request_kind::life, true), message("b", request_kind::key, true),
             message("c", request_kind::life, true)});
    std::string text = files::read(inFolder("requests.plist")).value();
    // Flips the lowest bit of the third character, so type becomes tyqe. The first one found
    // belongs to a, which alone is lost.
    text[text.find(hit) + 2] ^= 1;
    files::write(inFolder("requests.plist"), text);
    EXPECT_EQ(names(), left) << hit;
  }
}

TEST_F(Mailbox, ChangesThatTheFileCannotTakeOutliveTheProcess) {
  namespace fs = std::filesystem;
  const std::string file = inFolder("requests.plist");
  deliver({message("a", request_kind::life, true), message("b", request_kind::life, true)});
  LivesCounter::getSingleton()->deductLive();

  fs::create_directories(file + ".new/x");  // cannot be written, as if the game were killed before
  // Message a has become a life here, so its removal must be remembered, or the restart would
  // bring it back.
  SharedGameData::useLivesOfMailbox();
  deliver({message("c", request_kind::key, true)});
  endProcess();
  EXPECT_EQ(LivesCounter::getSingleton()->getRemainingLives(), 5);
  EXPECT_EQ(names(), "cb");
  fs::remove_all(file + ".new");
  SharedGameData::writeDueMail();

  fs::rename(file, file + ".away");
  fs::create_directory(file);  // cannot be read
  // The older messages cannot be seen now, so d has to wait as an addition and must not replace
  // them; once the file is back, d goes in front.
  deliver({message("d", request_kind::key, true)});
  endProcess();
  EXPECT_EQ(names(), "d");
  fs::remove(file);
  fs::rename(file + ".away", file);
  SharedGameData::writeDueMail();
  EXPECT_EQ(names(), "dcb");
  EXPECT_FALSE(store::has(key::mailToAdd) || store::has(key::mailboxToWrite));
}

}  // namespace
