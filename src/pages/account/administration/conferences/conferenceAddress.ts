import { isConferenceSlug } from '../../../../core/conference/slug';

export const slugLabel = '会议标识 slug（公开地址 /meetings/{slug}）';

/** As it will stand in the address. */
export function readSlug(text: string): string {
  return text.trim().toLowerCase();
}

/** What is wrong with it; empty when the conference can be reached there. */
export function slugFault(slug: string): string {
  return isConferenceSlug(slug)
    ? ''
    : '这个会议标识不能用：请用小写字母、数字和单个连字符，并至少包含一个字母';
}
