/*
 * Lets an administrator pick one user account, either through a search field with a list of
 * matches or, once chosen, as a card with a button to clear it. The parent owns the choice; the
 * search keeps only its text and whether the list is open, and gets the matches from
 * `useUserSearch`. Choosing replaces the search with the card, and clearing mounts a new, empty
 * search. The keyboard focus stays in the input while the highlighted option moves.
 */
import { Search, X } from 'lucide-react';
import { useEffect, useRef, useState, type KeyboardEvent } from 'react';
import type { AdminUserRecord } from '../../../../api/records/admin';
import { Avatar } from '../../../../core/ui/Avatar';
import { IconButton } from '../../../../core/ui/IconButton';
import { Spinner } from '../../../../core/ui/Spinner';
import { usePressOutside } from '../../../../core/ui/usePressOutside';
import { isComposing, isEnter, isEscape } from '../../../../core/util/keys';
import { contactText, noContact } from '../contactText';
import { useUserSearch } from './useUserSearch';

interface OrganizerPickerProps {
  /**
   * Goes on the input and is the stem of the label, list and option ids, so two pickers on one
   * page need different ones.
   */
  id: string;
  label?: string;
  value: AdminUserRecord | null;
  onChange: (user: AdminUserRecord | null) => void;
}

/** Finds a user by name or address. */
export function OrganizerPicker({ id, label = '主办方账号', value, onChange }: OrganizerPickerProps) {
  const field = useRef<HTMLDivElement>(null);
  // Tells a choice made in this picker from a value changed by the parent. When the creation form
  // resets itself, the search comes back without pulling the focus to it.
  const wasChosenHere = useRef(false);

  function choose(user: AdminUserRecord | null) {
    wasChosenHere.current = true;
    onChange(user);
  }

  // Search and choice take each other's place; who works by keyboard stays there.
  useEffect(() => {
    // The effect has no dependency list and so runs after every render, when the new content is in
    // place. The first match is the clear button after a choice and the input after clearing. The
    // flag is then lowered, so the focus moves once per choice.
    if (wasChosenHere.current) field.current?.querySelector<HTMLElement>('input, button')?.focus();
    wasChosenHere.current = false;
  });

  return (
    <div ref={field} className="pv-field">
      <label className="pv-label" id={`${id}-label`} htmlFor={id}>
        {label}
      </label>
      {value ? (
        <div className="pv-organizer__chosen" role="group" aria-labelledby={`${id}-label`}>
          <UserIdentity user={value} avatarSize={28} />
          <IconButton label="重新选择主办方" onClick={() => choose(null)}>
            <X size={16} aria-hidden="true" />
          </IconButton>
        </div>
      ) : (
        <UserSearch id={id} onPick={choose} />
      )}
    </div>
  );
}

function UserSearch({ id, onPick }: { id: string; onPick: (user: AdminUserRecord) => void }) {
  const [text, setText] = useState('');
  const [isOpen, setIsOpen] = useState(false);
  // Trimmed, so a trailing space starts no new search, and idle while the list is closed.
  const { users, searching, error, activeIndex, setActiveIndex } = useUserSearch(text.trim(), isOpen);
  const area = useRef<HTMLDivElement>(null);
  usePressOutside(area, isOpen, () => setIsOpen(false));

  const optionId = (index: number) => `${id}-option-${index}`;
  // Undefined when nothing matches; Enter and `aria-activedescendant` both depend on that.
  const active = users[activeIndex];

  function moveTo(index: number) {
    // Stops at both ends instead of wrapping: from option 0, ArrowUp asks for -1, finds no user
    // and changes nothing.
    if (!users[index]) return;
    setActiveIndex(index);
    // The options never get the real focus, so the browser would not scroll to them by itself.
    document.getElementById(optionId(index))?.scrollIntoView({ block: 'nearest' });
  }

  function handleKey(event: KeyboardEvent) {
    // While an input method is composing, Enter and the arrows belong to its candidates and must
    // not pick a user.
    if (isComposing(event)) return;
    if (event.key === 'ArrowDown') {
      // On a closed list the first press only opens it and leaves the highlight where it was.
      if (isOpen) moveTo(activeIndex + 1);
      setIsOpen(true);
    } else if (event.key === 'ArrowUp') moveTo(activeIndex - 1);
    else if (isEnter(event) && isOpen) {
      // With no match Enter picks nobody, yet it is still held back below so that the form is not
      // sent. On a closed list it falls through to the form.
      if (active) onPick(active);
    } else if (isEscape(event) && isOpen) setIsOpen(false);
    else return;
    // Neither the form nor the dialog around it has to do with these keys.
    event.preventDefault();
  }

  return (
    <div
      ref={area}
      className="pv-organizer"
      onBlur={({ relatedTarget }) => {
        // Without a `relatedTarget` the focus went to nothing focusable, or left the window; the
        // list stays open then, and a press outside is handled by `usePressOutside`.
        if (relatedTarget && !area.current?.contains(relatedTarget)) setIsOpen(false);
      }}
    >
      <Search className="pv-organizer__icon" size={16} aria-hidden="true" />
      <input
        id={id}
        className="pv-input"
        role="combobox"
        placeholder="搜索用户名、手机号或邮箱"
        autoComplete="off"
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={`${id}-options`}
        aria-activedescendant={isOpen && active ? optionId(activeIndex) : undefined}
        value={text}
        onFocus={() => setIsOpen(true)}
        onClick={() => setIsOpen(true)}
        onChange={({ target }) => {
          setText(target.value);
          // Escape closes the list but keeps the focus, so typing has to open it again.
          setIsOpen(true);
        }}
        onKeyDown={handleKey}
      />
      {searching && <Spinner size={15} className="pv-organizer__spinner" />}
      {isOpen && (
        <div className="pv-organizer__list pv-menu-popover" aria-busy={searching}>
          {error && <p role="alert">{error}</p>}
          {!searching && !error && users.length === 0 && <p className="pv-muted">没有匹配的用户</p>}
          <ul id={`${id}-options`} role="listbox" aria-label="用户">
            {users.map((user, index) => (
              <li
                key={user.id}
                id={optionId(index)}
                role="option"
                className="pv-organizer__option"
                aria-selected={index === activeIndex}
                // A press must not take the focus from the field before it counts.
                onPointerDown={(event) => event.preventDefault()}
                onMouseMove={() => setActiveIndex(index)}
                onClick={() => onPick(user)}
              >
                <UserIdentity user={user} avatarSize={30} />
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  );
}

/**
 * Shared by the options and the chosen card. The id sets apart accounts with similar names.
 */
function UserIdentity({ user, avatarSize }: { user: AdminUserRecord; avatarSize: number }) {
  const { id, username, phone, email, avatar_url } = user;
  return (
    <>
      <Avatar name={username} src={avatar_url} size={avatarSize} />
      <span className="pv-organizer__who">
        <span>
          {username} <span className="pv-muted">#{id}</span>
        </span>
        <span className="pv-organizer__contact pv-muted">{contactText(phone, email) || noContact}</span>
      </span>
    </>
  );
}
