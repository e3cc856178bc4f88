/*
 * Turns segment figures into the configuration of a treemap chart, in which the size of an area
 * follows the `total` of its segment. The callbacks find the segment again by the group code in
 * the chart's raw data, and take the fill, the text colour and the texts from it.
 */
import type { ChartConfiguration } from 'chart.js';
import type { SegmentFigures } from '../../../../services/orders/order-figures.service';

const DARK = '#1c2733';

/** What can be read on the colour. */
function textOn(color: string): string {
  // Needs the form "#rrggbb": the pairs start at 1, 3 and 5.
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  // Weighted brightness from 0 to 255: '#ffffff' gives 255 and dark text, '#1c2733' about 37 and
  // white text.
  return red * 0.3 + green * 0.59 + blue * 0.11 > 110 ? DARK : '#fff';
}

/** Segments as areas, each with its code and what `tell` says of it. */
export function segmentMap(segments: SegmentFigures[], tell: (segment: SegmentFigures) => string): ChartConfiguration {
  // The chart asks about areas that it has not laid out yet, too.
  const segmentOf = ({ raw }: { raw?: unknown }) =>
    segments.find(({ code }) => code === (raw as { g?: string } | undefined)?.g);
  const config: ChartConfiguration<'treemap'> = {
    type: 'treemap',
    data: {
      datasets: [
        {
          data: [],
          tree: segments.map((segment) => ({ ...segment })),
          key: 'total',
          groups: ['code'],
          spacing: 1,
          borderWidth: 0,
          borderRadius: 6,
          backgroundColor: (context) => segmentOf(context)?.color ?? 'transparent',
          labels: {
            display: true,
            align: 'left',
            position: 'top',
            overflow: 'hidden',
            padding: 8,
            color: (context) => textOn(segmentOf(context)?.color ?? '#ffffff'),
            font: [{ size: 15, weight: 'bold' }, { size: 12 }],
            // The two entries become two lines, in the order of the two fonts above: code in bold,
            // then the words of `tell`.
            formatter: (context) => {
              const segment = segmentOf(context);
              return segment ? [segment.code, tell(segment)] : '';
            },
          },
        },
      ],
    },
    options: {
      maintainAspectRatio: false,
      plugins: {
        tooltip: {
          callbacks: {
            title: () => '',
            label: (area) => {
              const segment = segmentOf(area);
              return segment ? `${segment.code} ${tell(segment)}` : '';
            },
          },
        },
      },
    },
  };
  return config as ChartConfiguration;
}
