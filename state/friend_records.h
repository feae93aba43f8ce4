// Friends, leaderboard rows and mailbox messages, as popups and map show them.
#pragma once

#include <string>
#include <vector>

class FriendsCell;
class MailCell;

namespace request_kind {
constexpr const char* life = "torvellanglimmertrove:life";
constexpr const char* key = "torvellanglimmertrove:key";
constexpr const char* self = "defaultuser";  // the player's own row of a leaderboard
}  // namespace request_kind

struct friendsdata {
  std::string name, friendid;
  std::vector<int> levelscore;  // index = main level - 1
  int current_level = 0;
  std::string date;
};

struct leaderboardcell {
  std::string name;
  int score;
  std::string picture;
  int position;  // from 1
  bool pictureIsFile;
  std::string type;  // a request_kind
};

// A friend who can be asked for something, or sent something.
struct Livesrequestscell {
  Livesrequestscell(std::string name, std::string picture, std::string id, std::string = {})
      : name(std::move(name)), picture(std::move(picture)), id(std::move(id)) {}
  std::string name, picture, id;
  bool selected = true, matchesSearch = true;
  FriendsCell* cell = nullptr;  // the row that shows it
};

struct mapfriendscell {
  std::string picture;
  int level;  // where the map shows the friend
};

struct Messagerequestscell {
  Messagerequestscell(std::string name, std::string image, std::string iduser, std::string type, std::string objectid,
                      bool isreceived)
      : name(std::move(name)),
        image(std::move(image)),
        iduser(std::move(iduser)),
        type(std::move(type)),
        objectid(std::move(objectid)),
        isreceived(isreceived) {}
  bool isLifeGift() const { return type == request_kind::life && isreceived; }

  // From the same friend, of the same kind, and both gifts or both requests.
  bool isLike(const Messagerequestscell& other) const {
    return iduser == other.iduser && type == other.type && isreceived == other.isreceived;
  }

  std::string name, image, iduser, type, objectid;
  bool isreceived;  // a gift to accept; false: a friend's request to answer
  bool selected = false, accepted = false;
  MailCell* cell = nullptr;  // the row that shows it
};
