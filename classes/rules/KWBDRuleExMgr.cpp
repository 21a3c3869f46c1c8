/*
 * Keeps a rule board for each open id and passes calls on to it. Every call looks its board up
 * afresh, so Open has to come first; with an unknown id a call does no work on a board and gives a
 * neutral answer such as false, null or -1. Some functions return the board's own verdict, others
 * merely whether the board exists, and the second kind says nothing about how the work went. The
 * boards belong to the map here, while the move buffers are shared and last as long as the
 * manager.
 */
#include "rules/KWBDRuleExMgr.h"

#include "rules/BDData.h"
#include "rules/CKWBdRule.h"

#include <algorithm>

namespace {

// What the shared buffers have room for.
constexpr int kBufferedMoves = 500;
constexpr int kBufferedCapturesPerMove = 150;

} // namespace

// The buffers are made before a board can be opened through this manager, so boards may count on
// them from their first move.
KWBDRuleExMgr::KWBDRuleExMgr() {
    g_MakeBDBuffer(kBufferedMoves, kBufferedCapturesPerMove);
}

// This body runs before the members are destroyed, so boards still open outlive the buffers for a
// moment. The destructor of a board must therefore not touch them.
KWBDRuleExMgr::~KWBDRuleExMgr() {
    g_DeleteBDBuffer();
}

// Uses the map's find rather than its index operator, which would add an empty entry for an
// unknown id. The pointer is borrowed: it holds until the id is closed or opened again, so callers
// here fetch it anew each time.
CKWBdRule* KWBDRuleExMgr::find(int id) {
    const auto found = m_boards.find(id);
    return found == m_boards.end() ? nullptr : found->second.get();
}

// Opening an id that is in use replaces its board: the new one is built first, then the old one is
// destroyed with its record. The answer is true in either case, so it does not tell whether a
// board was replaced.
bool KWBDRuleExMgr::Open(int id) {
    m_boards[id] = std::make_unique<CKWBdRule>();
    return true;
}

// Closing an id that is not open does nothing, so closing twice does no harm.
void KWBDRuleExMgr::Close(int id) {
    m_boards.erase(id);
}

// The id stays open, unlike after Close, and the same board object goes on being used.
void KWBDRuleExMgr::Clear(int id) {
    if (CKWBdRule* board = find(id))
        board->Clear();
}

// The record as text, the blob and the turn data.

bool KWBDRuleExMgr::SetSgf(int id, std::string_view text) {
    CKWBdRule* board = find(id);
    // False can mean an unknown id as well as a text that the board refused. GetLastError answers
    // RULE_NO_RECORD for an unknown id.
    return board && board->SetSgf(text);
}

// With an unknown id the string keeps its old content, so check the answer before using it.
// GetCalcDataString differs in this.
bool KWBDRuleExMgr::GetSgf(int id, std::string& out) {
    CKWBdRule* board = find(id);
    if (board)
        board->GetSgf(out);
    return board != nullptr;
}

// The length is not written when the answer is null because of an unknown id, so callers should
// test the pointer before reading it.
const std::uint8_t* KWBDRuleExMgr::GetBDData(int id, int& length) {
    CKWBdRule* board = find(id);
    return board ? board->GetBDData(length) : nullptr;
}

const std::uint8_t* KWBDRuleExMgr::GetTurnData(int id, int& length) {
    CKWBdRule* board = find(id);
    return board ? board->GetTurnData(length) : nullptr;
}

// The data and its length go to the board unchecked; it alone decides whether they make a valid
// game.
bool KWBDRuleExMgr::SetBDData(int id, const void* data, int length) {
    CKWBdRule* board = find(id);
    return board && board->SetBDData(data, length);
}

bool KWBDRuleExMgr::GetCalcDataString(int id, std::string& out) {
    // Emptied before the lookup, so a caller never finds text from an earlier call here, even with
    // an unknown id.
    out.clear();
    CKWBdRule* board = find(id);
    if (board)
        board->GetCalcDataString(out);
    return board != nullptr;
}

// Game information.

void KWBDRuleExMgr::StartGame(int id, Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick,
                              int kind, int lines, int handicap, float komi, int extra1, int extra2, int blackRank,
                              int whiteRank, int mainTime, int overtimeFirst, int overtimeSecond) {
    if (CKWBdRule* board = find(id))
        board->StartGame(blackId, whiteId, blackNick, whiteNick, kind, lines, handicap, komi, extra1, extra2,
                         blackRank, whiteRank, mainTime, overtimeFirst, overtimeSecond);
}

// Takes the same values as StartGame except for the number of lines, because the board keeps its
// size during a game.
void KWBDRuleExMgr::ModifyGameInfo(int id, Utf8View blackId, Utf8View whiteId, Utf8View blackNick,
                                   Utf8View whiteNick, int kind, int handicap, float komi, int extra1, int extra2,
                                   int blackRank, int whiteRank, int mainTime, int overtimeFirst,
                                   int overtimeSecond) {
    if (CKWBdRule* board = find(id))
        board->ModifyGameInfo(blackId, whiteId, blackNick, whiteNick, kind, handicap, komi, extra1, extra2,
                              blackRank, whiteRank, mainTime, overtimeFirst, overtimeSecond);
}

// The pointer is handed on as it is, without a test for null at this level.
void KWBDRuleExMgr::SgfInit(int id, const tagSGFINIT_INFO* info) {
    if (CKWBdRule* board = find(id))
        board->SgfInit(info);
}

// True means that the board exists, not that the record gave every field. Fields the record is
// silent about keep their values, so start from a fresh structure.
bool KWBDRuleExMgr::GetGameInfo(int id, tagGAME_INFO& out) {
    CKWBdRule* board = find(id);
    if (board)
        board->GetGameInfo(out);
    return board != nullptr;
}

// An unknown id gives 0 rather than -1, since the answer is a count of numbers found; the
// structure is then left as it came.
int KWBDRuleExMgr::GetTimeInfo(int id, tagTIME_INFO& out) {
    CKWBdRule* board = find(id);
    return board ? board->GetTimeInfo(out) : 0;
}

int KWBDRuleExMgr::GetTimeLeft(int id, int colour) {
    CKWBdRule* board = find(id);
    return board ? board->GetTimeLeft(colour) : -1;
}

// There is no answer to check, so a result sent to an unknown id is dropped silently.
void KWBDRuleExMgr::SetResult(int id, unsigned winner, unsigned reason, unsigned score) {
    if (CKWBdRule* board = find(id))
        board->SetResult(winner, reason, score);
}

// The three values are written when the board exists; after a false they still hold what the
// caller had in them.
bool KWBDRuleExMgr::GetResult(int id, unsigned& winner, unsigned& reason, unsigned& score) {
    CKWBdRule* board = find(id);
    if (board)
        board->GetResult(winner, reason, score);
    return board != nullptr;
}

bool KWBDRuleExMgr::IsSetOK(int id) {
    CKWBdRule* board = find(id);
    return board && board->IsSetOK();
}

// An unknown id counts as a regular game, the same answer as for a title that names no other kind.
// This cannot be used to test whether a board is open.
DaegukKind KWBDRuleExMgr::GetDaegukKind(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetDaegukKind() : DAEGUK_REGULAR;
}

// What belongs to the node shown.

const char* KWBDRuleExMgr::GetComment(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetComment() : nullptr;
}

// This form hands the caller's buffer and its size to the board, where the one above returns the
// board's own pointer.
bool KWBDRuleExMgr::GetComment(int id, char* out, int size) {
    CKWBdRule* board = find(id);
    return board && board->GetComment(out, size);
}

bool KWBDRuleExMgr::SetComment(int id, Utf8View text) {
    CKWBdRule* board = find(id);
    return board && board->SetComment(text);
}

const char* KWBDRuleExMgr::GetGameComment(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetGameComment() : nullptr;
}

bool KWBDRuleExMgr::GetGameComment(int id, char* out, int size) {
    CKWBdRule* board = find(id);
    return board && board->GetGameComment(out, size);
}

bool KWBDRuleExMgr::GetNodeName(int id, char* out, int size) {
    CKWBdRule* board = find(id);
    return board && board->GetNodeName(out, size);
}

// True for every open board, whereas SetComment passes on whether the board took the text.
bool KWBDRuleExMgr::SetNodename(int id, Utf8View text) {
    CKWBdRule* board = find(id);
    if (board)
        board->SetNodename(text);
    return board != nullptr;
}

// The grid is copied, so later marks do not show up in it. With an unknown id it keeps its old
// content.
void KWBDRuleExMgr::GetMark(int id, MarkGrid& out) {
    if (CKWBdRule* board = find(id))
        out = board->GetMark();
}

void KWBDRuleExMgr::SetMark(int id, int x, int y, MarkMode mode) {
    if (CKWBdRule* board = find(id))
        board->SetMark(x, y, mode);
}

bool KWBDRuleExMgr::DelMark(int id, int x, int y, int kind) {
    CKWBdRule* board = find(id);
    return board && board->DelMark(x, y, kind);
}

bool KWBDRuleExMgr::SetLetter(int id, int x, int y, Utf8View text) {
    CKWBdRule* board = find(id);
    return board && board->SetLetter(x, y, text);
}

bool KWBDRuleExMgr::SetTempLetter(int id, int x, int y, Utf8View text) {
    CKWBdRule* board = find(id);
    return board && board->SetTempLetter(x, y, text);
}

// True also when there was no letter to remove, as it tells only that the board exists.
bool KWBDRuleExMgr::DelAllTempLetter(int id) {
    CKWBdRule* board = find(id);
    if (board)
        board->DelAllTempLetter();
    return board != nullptr;
}

bool KWBDRuleExMgr::DelLetter(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board && board->DelLetter(x, y);
}

bool KWBDRuleExMgr::IsLetter(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board && board->IsLetter(x, y);
}

bool KWBDRuleExMgr::SetAutoLetterMode(int id, int mode) {
    CKWBdRule* board = find(id);
    if (board)
        board->SetAutoLetterMode(mode);
    return board != nullptr;
}

bool KWBDRuleExMgr::SetStone(int id, int x, int y, int colour) {
    CKWBdRule* board = find(id);
    return board && board->SetStone(x, y, colour);
}

bool KWBDRuleExMgr::DelStone(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board && board->DelStone(x, y);
}

bool KWBDRuleExMgr::GetHiddenMove(int id, ByteGrid& stones, BoardGrid<int>& numbers,
                                  BoardGrid<tagMINSTONE_INFO>& hidden, BoardGrid<int>& hiddenNumbers, int upTo) {
    // The tables have to come zeroed from the caller. They are not cleared here, and an unknown id
    // leaves all four arguments untouched.
    CKWBdRule* board = find(id);
    if (board)
        board->GetHiddenMove(stones, numbers, hidden, hiddenNumbers, upTo);
    return board != nullptr;
}

// The position. Nothing here touches the record.

bool KWBDRuleExMgr::Init(int id, int lines, float komi, int handicap) {
    // Komi comes before the handicap here, while StartGame takes them the other way round. Numbers
    // convert silently, so a swapped pair would still compile.
    CKWBdRule* board = find(id);
    if (board)
        board->Init(lines, komi, handicap);
    return board != nullptr;
}

void KWBDRuleExMgr::SetBoard(int id, const ByteGrid& stones) {
    if (CKWBdRule* board = find(id))
        board->SetBoard(stones);
}

// Copies the stones of the moment; the caller has to ask again after each move.
void KWBDRuleExMgr::GetBoard(int id, ByteGrid& out) {
    if (CKWBdRule* board = find(id))
        out = board->GetBoard().GetStones();
}

void KWBDRuleExMgr::GetMoveNum(int id, BoardGrid<int>& out) {
    if (CKWBdRule* board = find(id))
        out = board->GetBoard().GetMoveNums();
}

// An unknown id gets the same kNoMoveNumber constant rather than the -1 used by most counts here.
int KWBDRuleExMgr::GetMoveNum(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board ? board->GetBoard().GetMoveNum(x, y) : kNoMoveNumber;
}

// An unknown id looks like an empty point, so callers that must know the difference need another
// call, such as GetBoardSize, which gives -1.
int KWBDRuleExMgr::GetStone(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board ? board->GetBoard().GetStone(x, y) : STONE_EMPTY;
}

void KWBDRuleExMgr::GetString(int id, int x, int y, BoardGrid<int>& out) {
    if (CKWBdRule* board = find(id))
        board->GetBoard().String(x, y, out);
}

int KWBDRuleExMgr::GetBoardSize(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetBoardSize() : -1;
}

// An unknown id gives -1 because 0 is a real answer, that of a game without handicap.
int KWBDRuleExMgr::GetHandy(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetBoard().GetHandy() : -1;
}

float KWBDRuleExMgr::GetDum(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetDum() : -1;
}

int KWBDRuleExMgr::GetGameTurn(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetGameTurn() : -1;
}

// Here too 0 is a real answer, so test for a negative number before adding captures to a score.
int KWBDRuleExMgr::GetCaptured(int id, int colour) {
    CKWBdRule* board = find(id);
    return board ? board->GetCaptured(colour) : -1;
}

// Unlike most calls with output arguments here, this one writes x and y even for an unknown id:
// both then come from kNoBoardPoint.
void KWBDRuleExMgr::GetLastMove(int id, int& x, int& y) {
    const CKWBdRule* board = find(id);
    const tagPOINTTTYPE last = board ? board->GetLastMove() : kNoBoardPoint;
    x = last.x;
    y = last.y;
}

// The one call that reports an unknown id as an error code, which helps to tell it from a move
// that the board refused.
RuleError KWBDRuleExMgr::GetLastError(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetLastError() : RULE_NO_RECORD;
}

// Gives the address of what the board holds, not a copy. Do not keep it past Close, or past
// another Open of the same id, since both destroy the board.
const Vpoint* KWBDRuleExMgr::GetKibo(int id) {
    CKWBdRule* board = find(id);
    return board ? &board->GetKibo() : nullptr;
}

// Borrowed from the board in the same way as the pointer from GetKibo.
const Spoint* KWBDRuleExMgr::ModifiedPosition(int id) {
    CKWBdRule* board = find(id);
    return board ? &board->ModifiedPosition() : nullptr;
}

int KWBDRuleExMgr::GetCurrMove(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetCurrMove() : -1;
}

int KWBDRuleExMgr::GetLastCaptureCount(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetLastCaptureCount() : -1;
}

// Moves, and going through the record.

bool KWBDRuleExMgr::Put(int id, int x, int y, int colour, int timeLeft, bool record) {
    CKWBdRule* board = find(id);
    return board && board->Put(x, y, colour, timeLeft, record);
}

bool KWBDRuleExMgr::PutLast(int id, int x, int y, int colour, int timeLeft) {
    CKWBdRule* board = find(id);
    return board && board->PutLast(x, y, colour, timeLeft);
}

bool KWBDRuleExMgr::IsPutable(int id, int x, int y, int colour) {
    CKWBdRule* board = find(id);
    return board && board->IsPutable(x, y, colour);
}

// The board is told true whatever the caller passes last, unlike in Put, which hands its flag on.
bool KWBDRuleExMgr::Pass(int id, int colour, int timeLeft, bool /*record*/) {
    CKWBdRule* board = find(id);
    if (board)
        board->Pass(colour, timeLeft, true);
    return board != nullptr;
}

bool KWBDRuleExMgr::Undo(int id, int colour, bool record) {
    CKWBdRule* board = find(id);
    return board && board->Undo(colour, record);
}

bool KWBDRuleExMgr::AddEmptyNode(int id) {
    CKWBdRule* board = find(id);
    if (board)
        board->AddEmptyNode();
    return board != nullptr;
}

void KWBDRuleExMgr::SetSgfInsertMode(int id, int mode) {
    if (CKWBdRule* board = find(id))
        board->SetSgfInsertMode(mode);
}

// The board answers with a number; any nonzero one becomes true, so how far it went is not known
// to the caller.
bool KWBDRuleExMgr::Play(int id, int node) {
    CKWBdRule* board = find(id);
    return board && board->Play(node) != 0;
}

bool KWBDRuleExMgr::Prev(int id) {
    CKWBdRule* board = find(id);
    return board && board->Prev();
}

bool KWBDRuleExMgr::Next(int id) {
    CKWBdRule* board = find(id);
    return board && board->Next();
}

bool KWBDRuleExMgr::IsLastMove(int id) {
    CKWBdRule* board = find(id);
    return board && board->IsLastMove();
}

bool KWBDRuleExMgr::GoinSibling(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board && board->GoinSibling(x, y);
}

bool KWBDRuleExMgr::SetMapActive(int id, int node, int branch) {
    CKWBdRule* board = find(id);
    return board && board->SetMapActive(node, branch);
}

// An unknown id gives a default address, which has no mark of failure of its own.
NodeAddress KWBDRuleExMgr::GetCurrMap(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetCurrMap() : NodeAddress{};
}

int KWBDRuleExMgr::GetCurrNode(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetCurrNode() : -1;
}

int KWBDRuleExMgr::GetTotalMove(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetTotalMove() : -1;
}

// With an unknown id the answer is -1 and the coordinates are not written, so look at the answer
// first.
int KWBDRuleExMgr::GetNextTurn(int id, int& x, int& y) {
    CKWBdRule* board = find(id);
    return board ? board->GetNextTurn(x, y) : -1;
}

ViewPart KWBDRuleExMgr::GetViewPart(int id) {
    CKWBdRule* board = find(id);
    return board ? board->GetViewPart() : ViewPart{};
}

// Neither corner is written for an unknown id and nothing is returned, so set both beforehand.
void KWBDRuleExMgr::GetMinMaxCoordinates(int id, tagPOINTTTYPE& min, tagPOINTTTYPE& max) {
    if (CKWBdRule* board = find(id))
        board->GetMinMaxCoordinates(min, max);
}

// Counting and dead stones.

bool KWBDRuleExMgr::CountHouse(int id, int& white, int& black) {
    // White comes first, against the usual order in this class. Both are plain int references, so
    // the compiler will not notice a swap.
    CKWBdRule* board = find(id);
    if (board)
        board->CountHouse(white, black);
    return board != nullptr;
}

bool KWBDRuleExMgr::IsCountHouse(int id) {
    CKWBdRule* board = find(id);
    return board && board->IsCountHouse();
}

bool KWBDRuleExMgr::CountHouseOff(int id) {
    CKWBdRule* board = find(id);
    return board && board->CountHouseOff();
}

bool KWBDRuleExMgr::PointDeadStone(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board && board->PointDeadStone(x, y);
}

void KWBDRuleExMgr::SetPointDeadStoneMode(int id, bool on) {
    if (CKWBdRule* board = find(id))
        board->SetPointDeadStoneMode(on);
}

bool KWBDRuleExMgr::IsPointDeadStoneMode(int id) {
    CKWBdRule* board = find(id);
    return board && board->IsPointDeadStoneMode();
}

void KWBDRuleExMgr::SetCalcHouseMode(int id, bool on) {
    if (CKWBdRule* board = find(id))
        board->SetCalcHouseMode(on);
}

bool KWBDRuleExMgr::IsCalcHouseMode(int id) {
    CKWBdRule* board = find(id);
    return board && board->IsCalcHouseMode();
}

// The answer is true for any open board and does not judge the ownership grid.
bool KWBDRuleExMgr::CalcPowerHouse(int id, const ByteGrid& ownership) {
    CKWBdRule* board = find(id);
    if (board)
        board->CalcPowerHouse(ownership);
    return board != nullptr;
}

// Caps the board's answer at 1: a 5 becomes 1, while 0 and negative numbers pass through
// unchanged. Callers learn that something was removed, not how much.
int KWBDRuleExMgr::RemoveDStone(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board ? std::min(board->RemoveDStone(x, y), 1) : -1;
}

bool KWBDRuleExMgr::SetSafety(int id, const ByteGrid& strengths) {
    CKWBdRule* board = find(id);
    return board && board->SetSafety(strengths);
}

// The overloads of SetSafety differ in where the safety comes from: a grid of strengths, a list of
// dead stones, or nothing but the board itself.
bool KWBDRuleExMgr::SetSafety(int id, const Spoint& dead) {
    CKWBdRule* board = find(id);
    return board && board->SetSafety(dead);
}

bool KWBDRuleExMgr::SetSafety(int id) {
    CKWBdRule* board = find(id);
    return board && board->SetSafety();
}

int KWBDRuleExMgr::Safety(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board ? board->Safety(x, y) : -1;
}

// This form fills a whole grid and answers true or false; the one above gives the value of a
// single point, or -1 for an unknown id.
bool KWBDRuleExMgr::Safety(int id, ByteGrid& out) {
    CKWBdRule* board = find(id);
    return board && board->Safety(out);
}

int KWBDRuleExMgr::Who(int id, int x, int y) {
    CKWBdRule* board = find(id);
    return board ? board->Who(x, y) : -1;
}

bool KWBDRuleExMgr::Who(int id, ByteGrid& out) {
    CKWBdRule* board = find(id);
    return board && board->Who(out);
}

int KWBDRuleExMgr::GetHouse(int id, int colour) {
    CKWBdRule* board = find(id);
    return board ? board->GetHouse(colour) : -1;
}

int KWBDRuleExMgr::GetDead(int id, int colour) {
    CKWBdRule* board = find(id);
    // The colour is tested first because the line below treats whatever is not black as white.
    // Without the test, STONE_EMPTY would return white's count instead of -1.
    if (!board || !isPlayer(colour))
        return -1;
    return colour == STONE_BLACK ? board->GetBlackDead() : board->GetWhiteDead();
}

// The grid is handed to the board to fill; an unknown id leaves it as it was, with no sign to the
// caller.
void KWBDRuleExMgr::GetDStones(int id, ByteGrid& out) {
    if (CKWBdRule* board = find(id))
        board->GetDStones(out);
}

// The owner goes before the coordinates, unlike in SetStone and Put, where the colour follows
// them. All three are ints, so a wrong order compiles.
int KWBDRuleExMgr::SetBig(int id, int owner, int x, int y) {
    CKWBdRule* board = find(id);
    return board ? board->setBig(owner, x, y) : -1;
}
