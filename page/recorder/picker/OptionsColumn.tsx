/*
 * Draws the column of recording switches beside the sources and turns a click on a switch into a
 * call on the capture state passed in. Values flow one way: options and devices are read from
 * `capture`, and changes go back through `capture.remember` or `capture.chooseDevices`, so no
 * option is kept here. The only state held here is whether the column is collapsed, which is also
 * written to storage. Every row is an Option, which lays out the same switch wide or narrow; the
 * microphone and camera rows give it a DeviceSelect as child.
 */
import { useId, useState, type ReactNode } from 'react';
import type { TextKey } from '#locales/translate';
import { IconButton } from '#page/ui/controls/Button';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { Select } from '#page/ui/controls/Field';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';
import { isMac } from '#page/ui/platform';
import { useTranslation } from '#page/ui/text/translation';
import { storedSidebarCollapsed } from './preferences';
import type { CaptureOptionsState } from './use-capture-options';

/** The switches of a recording. Collapsed, it shows only their icons. */
export function OptionsColumn({ capture }: { readonly capture: CaptureOptionsState }) {
  const { t } = useTranslation();
  const { options, devices } = capture;
  // Read in an initializer function, so storage is consulted once at mount and not on every
  // render. From then on the state leads and the storage follows.
  const [isCollapsed, setCollapsed] = useState(() => storedSidebarCollapsed.get());

  // Both calls use the `isCollapsed` of the current render, which `setCollapsed` does not change
  // until the next one. So state and storage get the same value: from false, both become true.
  function toggleColumn() {
    setCollapsed(!isCollapsed);
    storedSidebarCollapsed.set(!isCollapsed);
  }
  return (
    <aside className={`flex flex-none flex-col border-r ${isCollapsed ? '' : 'w-1/3'}`}>
      <div
        className={`flex items-center justify-center gap-2 pt-4 ${isCollapsed ? '' : 'pr-4 pl-6'}`}
      >
        {!isCollapsed && (
          <h3 className="flex min-w-0 flex-1 items-center gap-2 text-lg font-semibold">
            {t('screenPicker.captureOptions')}
            {capture.isSaved && (
              <Icon
                name="check_circle"
                title={t('screenPicker.optionsSaved')}
                className="text-[18px] text-success"
              />
            )}
          </h3>
        )}
        <IconButton
          icon={isCollapsed ? 'chevron_right' : 'chevron_left'}
          title={t(isCollapsed ? 'common.expand' : 'common.collapse')}
          small
          onClick={toggleColumn}
        />
      </div>
      <div className={`divide-y overflow-y-auto ${isCollapsed ? 'px-4' : 'px-6'}`}>
        <Option
          isCollapsed={isCollapsed}
          icon="auto_awesome"
          title="screenPicker.aiTitle"
          description="screenPicker.aiDescription"
          checked={!options.noAiDescriptions}
          onChange={(isOn) => capture.remember({ noAiDescriptions: !isOn })}
        />
        {!isMac() && (
          <Option
            isCollapsed={isCollapsed}
            isNew
            icon="crop_free"
            title="screenPicker.captureActiveWindowTitle"
            description="screenPicker.captureActiveWindowDescription"
            checked={options.captureActiveWindow}
            onChange={(captureActiveWindow) => capture.remember({ captureActiveWindow })}
          />
        )}
        <Option
          isCollapsed={isCollapsed}
          icon="mic"
          title="screenPicker.micTitle"
          description={
            options.noAiDescriptions
              ? 'screenPicker.micDescriptionNoAi'
              : 'screenPicker.micDescription'
          }
          checked={options.withAudio}
          disabled={!devices.microphones.length}
          onChange={(withAudio) => capture.chooseDevices({ withAudio })}
        >
          <DeviceSelect
            label="screenPicker.micTitle"
            fallback="screenPicker.micFallback"
            devices={devices.microphones}
            value={options.audioDeviceId}
            onChange={(audioDeviceId) => capture.chooseDevices({ audioDeviceId })}
          />
        </Option>
        <Option
          isCollapsed={isCollapsed}
          icon="videocam"
          title="screenPicker.cameraTitle"
          description="screenPicker.cameraDescription"
          checked={options.withCamera}
          disabled={!devices.cameras.length}
          onChange={(withCamera) => capture.chooseDevices({ withCamera })}
        >
          <DeviceSelect
            label="screenPicker.cameraTitle"
            fallback="screenPicker.cameraFallback"
            devices={devices.cameras}
            value={options.videoDeviceId}
            onChange={(videoDeviceId) => capture.chooseDevices({ videoDeviceId })}
          />
        </Option>
        <Option
          isCollapsed={isCollapsed}
          isNew
          icon="center_focus_strong"
          title="screenPicker.autoFocusTitle"
          description="screenPicker.autoFocusDescription"
          checked={options.autoFocus}
          onChange={(autoFocus) => capture.remember({ autoFocus })}
        />
        <Option
          isCollapsed={isCollapsed}
          isNew
          icon="keyboard_return"
          title="screenPicker.captureWithEnter"
          description="screenPicker.captureWithEnterDescription"
          checked={options.captureWithEnter}
          onChange={(captureWithEnter) => capture.remember({ captureWithEnter })}
        />
      </div>
    </aside>
  );
}

/**
 * Option itself uses the icon, the texts, `isNew`, `isCollapsed` and the children; the rest passes
 * on to ToggleSwitch through a spread. A member added here reaches the switch as well unless
 * Option takes it out by name.
 */
interface OptionProps {
  readonly icon: Glyph;
  readonly title: TextKey;
  readonly description: TextKey;
  /**
   * Seen only in the wide layout; the collapsed row has no badge.
   */
  readonly isNew?: boolean;
  readonly isCollapsed: boolean;
  /**
   * For the AI row this is the inverse of the option: `noAiDescriptions` false gives a switch that
   * is on, and turning it off reports false, which is remembered as `noAiDescriptions` true.
   */
  readonly checked: boolean;
  /**
   * Set by the microphone and camera rows when their list is empty, since `!0` is true. It is
   * independent of `checked`, which alone decides whether the children appear.
   */
  readonly disabled?: boolean;
  onChange(checked: boolean): void;
  /** Shown while the switch is on. */
  readonly children?: ReactNode;
}

function Option(props: OptionProps) {
  // What remains in `switchProps` is `checked`, `disabled` and `onChange`.
  const { icon, title, description, isNew, isCollapsed, children, ...switchProps } = props;
  const { t } = useTranslation();
  // Ties the label to its switch, so a click on the icon or title toggles it. A generated id stays
  // unique although several rows are on the page.
  const id = useId();
  // Built once and placed in either layout below. `id` and `title` come after the spread, so they
  // win over members of the same name.
  const toggle = <ToggleSwitch {...switchProps} id={id} title={t(title)} />;
  // Returns before the description, badge and children, which leaves the hover title as the row's
  // only text. The hooks must stay above this return, because React needs the same hooks in the
  // same order when the column is toggled.
  if (isCollapsed)
    return (
      <div className="grid justify-items-center gap-2 py-4">
        <label htmlFor={id} title={t(title)} className="grid">
          <Icon name={icon} className="text-[20px] text-muted" />
        </label>
        {toggle}
      </div>
    );
  // The children need a switch that is on: with `checked` false the expression yields false, which
  // React renders as nothing.
  return (
    <div className="grid grid-cols-1 gap-1 py-3">
      <div className="flex items-center gap-2">
        <label
          htmlFor={id}
          className="flex min-w-0 flex-1 items-center gap-2 text-sm font-semibold"
        >
          <Icon name={icon} className="text-[18px] text-muted" />
          <span className="min-w-0">
            {t(title)}
            {isNew && (
              <span className="tag tone-info ml-2 h-5 align-middle font-normal">
                {t('screenPicker.newBadge')}
              </span>
            )}
          </span>
        </label>
        {toggle}
      </div>
      <p className="text-xs text-muted">{t(description)}</p>
      {switchProps.checked && children}
    </div>
  );
}

interface DeviceSelectProps {
  readonly label: TextKey;
  /** Names a device that has no label, by its position. */
  readonly fallback: TextKey;
  /**
   * The order matters, as a device without a label is named by its place in this list.
   */
  readonly devices: readonly MediaDeviceInfo[];
  /**
   * Undefined while no device has been chosen; the default in DeviceSelect makes sure that Select
   * gets a string even then.
   */
  readonly value: string | undefined;
  onChange(deviceId: string): void;
}

/**
 * Offers one entry per device, with the device id as both key and value, so `onChange` reports an
 * id and not a name. The label is tested with `||` because a hidden label is an empty string,
 * which `??` would let through. The second device without a label has index 1 and gets the
 * fallback text with the number 2, such as "Microphone 2".
 */
function DeviceSelect({ label, fallback, devices, value = '', onChange }: DeviceSelectProps) {
  const { t } = useTranslation();
  return (
    <Select aria-label={t(label)} className="mt-1 text-sm" value={value} onChange={onChange}>
      {devices.map((device, index) => (
        <option key={device.deviceId} value={device.deviceId}>
          {device.label || t(fallback, index + 1)}
        </option>
      ))}
    </Select>
  );
}
