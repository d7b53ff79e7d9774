/*
 * Notes who speaks in the current room on the feedback that is under way, then has the reply to a
 * battle's outcome tagged for the same room.
 */
#include "services/exploration/room_talk.h"

#include "services/documents/interaction_feedback.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/room_resolver.h"

void RoomTalk::_tag_room_speaker(const ContentDB& content, Value& chapter) {
  const Value room = RoomResolver::_current_room(chapter["exploration"]);
  const std::string speaker = DialogueData::binding(content, room.text("room_id"));
  // A room that is bound to no speaker leaves the receipt without a speaker_id.
  if (!speaker.empty()) InteractionFeedback::note(chapter, {{"speaker_id", speaker}});
}

void RoomTalk::reply_to_battle(const ContentDB& content, Value& chapter, bool victory) {
  _tag_room_speaker(content, chapter);
  const Value room = RoomResolver::_current_room(chapter["exploration"]);
  DialogueData::tag_reply(content, chapter, room.text("room_id"), "battle", victory);
}
