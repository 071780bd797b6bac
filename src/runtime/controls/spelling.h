#pragma once

class QEvent;
class QObject;
class QWidget;

// A Chinese input method spells a word, such as 牛奶 from "niunai", and shows it in the box before it arrives there.
//
// Such a word arrives once, in the box in which it was begun. If it was given up, it changes nothing. The input methods
// leave that to the program. Whenever the focus moves, IBus brings the word that it showed last, even if that was given
// up, and may then send it once more by itself. Newer versions of it just hide a word of pinyin. Fcitx brings the word
// only after the focus has moved.
class Spelling
{
public:
    // Is true while a word is shown that has not arrived yet. A list stays open so long, because closing it would break
    // the word off.
    static bool isOpen();
    // Brings the open word to its box. Call this before you take the text of a box.
    static void finish();

    // The application passes every event on to these two, before and after it is delivered. The first returns true if
    // the event goes no further.
    static bool takes(QObject *receiver, const QEvent *event);
    static void delivered(const QEvent *event);
};

// Call this for a list that hands what is typed on to a box. Qt would turn the input method off, since nobody can edit
// the list itself.
void allowSpelling(QWidget *list);
