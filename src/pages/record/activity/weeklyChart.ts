// How the week is drawn. Kept apart from the card: the chart's library comes only when the card is first seen.
import { LineChart, type LineSeriesOption } from 'echarts/charts';
import {
  GridComponent,
  TooltipComponent,
  type GridComponentOption,
  type TooltipComponentOption,
} from 'echarts/components';
import { init, use as addParts, type ComposeOption } from 'echarts/core';
import { SVGRenderer } from 'echarts/renderers';
import type { Language } from '../../../core/language/languages';
import { languages } from '../../../core/language/languages';
import { startOfDay } from '../../../core/time/calendarDays';
import { dateFormatter } from '../../../core/time/zones';
import { designTokenHex, designTokenRgbList } from '../../../core/ui/designTokens';
import { formatHours, type WeeklyReview } from './weeklyReview';

addParts([LineChart, GridComponent, TooltipComponent, SVGRenderer]);

type WeeklyChartOption = ComposeOption<LineSeriesOption | GridComponentOption | TooltipComponentOption>;

export function createWeeklyChart(element: HTMLElement) {
  return init(element, null, { renderer: 'svg' });
}

const niceHours = [1, 2, 4, 6, 8, 12, 16, 24];

/** Where the axis of hours ends. */
function niceHourMax(hours: number): number {
  if (hours <= 0) return 1;
  return niceHours.find((end) => end >= hours) ?? Math.ceil(hours / 24) * 24;
}

/** @param unitText what follows the hours in the tooltip */
export function weeklyReviewChartOptions(
  { points, todayIndex }: WeeklyReview,
  language: Language,
  unitText: string,
): WeeklyChartOption {
  const accent = designTokenHex('--pv-accent');
  const accentChannels = designTokenRgbList('--pv-accent');
  const [faint, line, panel, ink] = ['--pv-faint', '--pv-line', '--pv-panel', '--pv-ink'].map(designTokenHex);
  const dayFormat = dateFormatter(languages[language].locale, { month: '2-digit', day: '2-digit' });
  const labels = points.map(({ day }) => dayFormat.format(startOfDay(day)));
  const max = niceHourMax(Math.max(...points.map(({ hours }) => hours)));
  const plainAxis = { axisLine: { show: false }, axisTick: { show: false } };
  return {
    animationDuration: 420,
    textStyle: { fontFamily: 'inherit' },
    grid: { left: 30, right: 12, top: 10, bottom: 22 },
    tooltip: {
      trigger: 'axis',
      backgroundColor: panel,
      borderColor: line,
      textStyle: { color: ink, fontSize: 12 },
      formatter: (parameters) => {
        const index = [parameters].flat()[0]?.dataIndex ?? 0;
        const point = points[index];
        if (!point || point.unknown) return '';
        return `${labels[index]} · ${formatHours(point.seconds)} ${unitText}`;
      },
    },
    xAxis: {
      ...plainAxis,
      type: 'category',
      data: labels,
      boundaryGap: false,
      axisLabel: { color: faint, fontSize: 11, interval: (index) => index % 2 === 0 },
    },
    yAxis: {
      ...plainAxis,
      type: 'value',
      min: 0,
      max,
      interval: max / 2,
      axisLabel: { color: faint, fontSize: 11, formatter: hourLabel },
      splitLine: { lineStyle: { color: line, type: 'dashed' } },
    },
    series: {
      type: 'line',
      smooth: 0.38,
      symbol: 'circle',
      showAllSymbol: true,
      lineStyle: { color: accent, width: 2.5 },
      areaStyle: {
        color: {
          type: 'linear',
          x: 0,
          y: 0,
          x2: 0,
          y2: 1,
          colorStops: [
            { offset: 0, color: `rgba(${accentChannels}, 0.24)` },
            { offset: 1, color: `rgba(${accentChannels}, 0)` },
          ],
        },
      },
      emphasis: { scale: 1.25 },
      data: points.map(({ hours, unknown }, index) => {
        const isToday = index === todayIndex;
        return {
          value: unknown ? '-' : Math.round(hours * 1000) / 1000,
          symbolSize: isToday ? 10 : 6,
          itemStyle: { color: isToday ? accent : panel, borderColor: accent, borderWidth: 2 },
        };
      }),
    },
  };
}

function hourLabel(hours: number): string {
  if (hours === 0) return '0';
  return hours < 1 ? `${Math.round(hours * 60)}m` : `${hours}h`;
}
