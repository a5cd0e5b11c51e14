/** How to reach somebody; empty when nothing is known. */
export function contactText(...addresses: (string | undefined)[]): string {
  return addresses.filter(Boolean).join(' · ');
}

export const noContact = '未绑定手机号/邮箱';
