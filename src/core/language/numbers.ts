// Numbers as the interface language writes them.
import { currentLanguage, currentLocale } from './i18n';

/** "1.5", in French and Spanish "1,5"; with as many decimals as asked for. */
export function formatNumber(value: number, decimals = 0): string {
  return value.toLocaleString(currentLocale(), {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
    useGrouping: false,
  });
}

export function formatPercent(percent: number): string {
  return (percent / 100).toLocaleString(currentLocale(), { style: 'percent' });
}

/** "300 KB", "1.5 MB". In French a byte is an octet. */
export function formatSize(count: number, unit: 'B' | 'KB' | 'MB'): string {
  const unitName = currentLanguage() === 'fr' ? unit.replace('B', 'o') : unit;
  return `${formatNumber(count, unit === 'MB' ? 1 : 0)} ${unitName}`;
}
