import { type GuideSwitch as Name, isOn, toggle } from '#model/guide/switches';
import { changeOpenGuide } from '#page/guides/open-guide';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { useGuide } from '../open-guide';

/** Switches an option of the open guide. */
export function GuideSwitch({ name, title }: { readonly name: Name; readonly title: string }) {
  const isChecked = useGuide((guide) => isOn(guide, name)) ?? false;
  return (
    <ToggleSwitch
      title={title}
      checked={isChecked}
      onChange={() => changeOpenGuide((guide) => toggle(guide, name))}
    />
  );
}
