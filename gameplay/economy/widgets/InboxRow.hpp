#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"

namespace gameplay {

/// A list row for a friend, a friend request or a mail. Its texts come from other people and take no rich text tags.
class InboxRow : public framework::EntityBase {
 public:
  struct Content {
    std::string objectName;
    std::string title;
    std::string detail;
    bool isMail = false;  ///< an envelope instead of a head
    bool isUnread = false;
    bool isSelected = false;
  };

  void Show(const Content& content, Callback onClick);
  engine::Text& DetailText() const { return *detailText; }

 private:
  Bound<engine::Button> button{this, "Row_Button"};
  Bound<engine::Object> selectedMark{this, "Row_Button/Selected_Image"};
  Bound<engine::Object> unreadMark{this, "Row_Button/Unread_Image"};
  Bound<engine::Object> head{this, "Row_Button/Head_Image"};
  Bound<engine::Object> envelope{this, "Row_Button/Mail_Image"};
  Bound<engine::Text> titleText{this, "Row_Button/Texts/Title_Text"};
  Bound<engine::Text> detailText{this, "Row_Button/Texts/Detail_Text"};
};

}  // namespace gameplay
