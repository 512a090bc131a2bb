/*
 * Holds the colour and wording of each series in one place, and the switches that choose which are
 * drawn. The cards, the chart and its tooltip read the same table, so a colour changed here
 * changes in all of them.
 */
import { allSeries, type Series } from '#model/admin/usage';
import { Icon } from '#page/ui/Icon';

/**
 * The Record type makes the compiler demand an entry for each member of Series.
 */
export const seriesLooks: Readonly<
  Record<Series, { color: string; switchLabel: string; tooltipLabel: string }>
> = {
  created: { color: '#2563eb', switchLabel: 'Creaciones', tooltipLabel: 'Creados' },
  viewed: { color: '#16a34a', switchLabel: 'Visualizaciones', tooltipLabel: 'Vistos' },
};

interface Props {
  readonly visible: readonly Series[];
  onChange(visible: readonly Series[]): void;
}

/** Shows and hides the chart's lines, and serves as its legend. */
export function SeriesSwitches({ visible, onChange }: Props) {
  function toggle(toggled: Series) {
    const isOn = (series: Series) => visible.includes(series);
    // Filtering the full list, rather than adding to the visible one, keeps the order fixed
    // whatever the order of clicks. With just 'viewed' visible, toggling 'created' yields both,
    // and toggling 'viewed' yields an empty list.
    onChange(allSeries.filter((series) => (series === toggled ? !isOn(series) : isOn(series))));
  }
  return (
    <div className="ml-auto flex h-10 items-center gap-4">
      {allSeries.map((series) => {
        const { color, switchLabel } = seriesLooks[series];
        const isOn = visible.includes(series);
        return (
          <button
            key={series}
            type="button"
            role="checkbox"
            aria-checked={isOn}
            className="flex items-center gap-2 text-sm"
            onClick={() => toggle(series)}
          >
            <span
              className="grid size-5 place-items-center rounded-sm border bg-subtle text-white"
              style={isOn ? { background: color, borderColor: color } : undefined}
            >
              {isOn && <Icon name="check" className="text-[16px]" />}
            </span>
            {switchLabel}
          </button>
        );
      })}
    </div>
  );
}
