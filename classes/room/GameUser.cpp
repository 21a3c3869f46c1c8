/*
 * Picks out the id, nickname and rank that identify a seated player in a record.
 */
#include "room/GameUser.h"

#include "rules/GameInfo.h"

RecordedPlayer GameUser::InRecord() const {
    return {m_id, m_nickName, m_userInfo.rank};
}
