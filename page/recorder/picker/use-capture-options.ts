/*
 * Holds the state behind the capture options and merges it from three origins: the first devices
 * found, what was chosen since the picker opened, and what is remembered. Only the remembered part
 * is written to the store, by an effect that follows each change to it.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { CaptureOptions } from '#model/capture/records';
import { listDevices, noDevices, type Devices } from './devices';
import { initialOptions, storedOptions, type RememberedOptions } from './preferences';

const savedMarkMs = 2000;

type DeviceOptions = Omit<CaptureOptions, keyof RememberedOptions>;

export interface CaptureOptionsState {
  readonly options: CaptureOptions;
  readonly devices: Devices;
  /** The user has just changed an option that is remembered. */
  readonly isSaved: boolean;
  remember(change: Partial<RememberedOptions>): void;
  chooseDevices(change: Partial<DeviceOptions>): void;
}

/** The options of one opening of the picker. */
export function useCaptureOptions(
  needsDevices: boolean,
  onDeviceError: () => void,
): CaptureOptionsState {
  const [remembered, setRemembered] = useState(initialOptions);
  const [isSaved, setSaved] = useState(false);
  const [devices, setDevices] = useState(noDevices);
  const [chosen, setChosen] = useState<Partial<DeviceOptions>>({});
  const reportDeviceError = useEffectEvent(onDeviceError);

  useEffect(() => {
    storedOptions.set(remembered);
    // The cleanup clears the earlier timer, so each change starts the time anew: changes at 0 and
    // 1500 ms keep the mark until 3500 ms.
    const timer = setTimeout(setSaved, savedMarkMs, false);
    return () => clearTimeout(timer);
  }, [remembered]);

  useEffect(() => {
    // Devices are not enumerated until they are needed. Until then, and after an error, the lists
    // keep their initial value.
    if (!needsDevices) return;
    listDevices().then(setDevices, (error: unknown) => {
      console.error('Error enumerating devices:', error);
      reportDeviceError();
    });
  }, [needsDevices]);

  // Later spreads win: a chosen device replaces the first one found, and remembered options
  // replace the defaults.
  return {
    options: {
      withAudio: false,
      withCamera: false,
      audioDeviceId: devices.microphones[0]?.deviceId ?? '',
      videoDeviceId: devices.cameras[0]?.deviceId ?? '',
      ...chosen,
      ...remembered,
    },
    devices,
    isSaved,
    remember(change) {
      setRemembered({ ...remembered, ...change });
      setSaved(true);
    },
    chooseDevices: (change) => setChosen({ ...chosen, ...change }),
  };
}
