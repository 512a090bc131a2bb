/*
 * Shows a switch for each optional part of an exported guide. Every switch reads its state from
 * the open guide in the hub and writes back through `changeOpenGuide`, so nothing is kept here.
 */
import { type GuideSwitch, isOn, toggle } from '#model/guide/switches';
import { changeOpenGuide } from '#page/guides/open-guide';
import { useHub } from '#page/hub/store';
import { ToggleSwitch } from '#page/ui/choices';
import { useTranslation } from '#page/ui/translation';

/**
 * Shown in this order. `satisfies` checks that each name is a real switch of a guide, while `as
 * const` keeps the labels exact for the translation.
 */
const options = [
  ['descriptionVisible', 'stepGuide.showDescriptionInExport'],
  ['includeIndex', 'stepGuide.includeIndex'],
  ['includeHistoryInExport', 'stepGuide.includeHistoryInExport'],
] as const satisfies readonly (readonly [GuideSwitch, string])[];

/** What exported documents hold besides the steps. */
export function Options() {
  const { t } = useTranslation();
  return options.map(([name, label]) => <Option key={name} name={name} label={t(label)} />);
}

function Option({ name, label }: { readonly name: GuideSwitch; readonly label: string }) {
  // Undefined when no guide is open; the switch then shows as off.
  const isChecked = useHub((hub) => hub.currentGuide && isOn(hub.currentGuide, name));
  return (
    <label className="flex items-center justify-between gap-4 text-sm">
      {label}
      <ToggleSwitch
        title={label}
        checked={isChecked === true}
        onChange={() => changeOpenGuide((guide) => toggle(guide, name))}
      />
    </label>
  );
}
