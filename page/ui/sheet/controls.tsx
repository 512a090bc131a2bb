import { useState, type ReactNode } from 'react';
import { Button, IconButton } from '../Button';
import { Checkbox, Segment, ToggleSwitch } from '../choices';
import { Field, SearchInput, Select, TextArea, TextInput } from '../Field';
import { Menu, MenuItem, SubMenu } from '../Menu';
import { RecordGradientIcon } from '../pictures';
import { Popup, usePopup } from '../Popup';
import { Slider } from '../Slider';
import type { Piece } from './piece';

const states = ['', 'hover', 'focus-visible', 'active'];
const nothing = () => undefined;

/** Keeps a value, as the owner of a control does. */
function Owner<Value>(props: {
  readonly start: Value;
  children(value: Value, set: (value: Value) => void): ReactNode;
}) {
  const [value, set] = useState(props.start);
  return props.children(value, set);
}

function SamplePopup() {
  const popup = usePopup();
  return (
    <>
      <Button icon="filter_list" {...popup.button}>
        Popup
      </Button>
      {popup.open && (
        <Popup {...popup.panel} className="menu grid w-64 gap-4 p-4">
          <Field label="Tag">
            <TextInput value="" onChange={nothing} />
          </Field>
          <Button onClick={popup.close}>Apply</Button>
        </Popup>
      )}
    </>
  );
}

export const controls: readonly Piece[] = [
  {
    name: 'Button',
    use: 'One primary a view. Danger only where something is lost for good. Quiet in toolbars.',
    show: () => (
      <div className="grid grid-cols-[repeat(6,auto)] gap-3">
        {(['primary', 'plain', 'quiet', 'danger'] as const).map((kind) => [
          ...states.map((state) => (
            <Button key={kind + state} kind={kind} icon="save" className={state}>
              Save
            </Button>
          )),
          <Button key={`${kind} disabled`} kind={kind} disabled>
            Save
          </Button>,
          <Button key={`${kind} busy`} kind={kind} icon="save" busy>
            Saving
          </Button>,
        ])}
      </div>
    ),
  },
  {
    name: 'IconButton',
    use: 'A button whose icon everybody knows. Its title is the tooltip.',
    show: () => (
      <>
        {states.map((state) => (
          <IconButton key={state} icon="settings" title="Settings" className={state} />
        ))}
        <IconButton icon="settings" title="Settings" disabled />
        <IconButton icon="settings" title="Settings" busy />
        <IconButton icon="push_pin" title="Unpin" aria-pressed />
        <IconButton icon="more_vert" title="Options" small />
        <Button small>Small</Button>
        <Button small kind="quiet" icon="add">
          Small
        </Button>
      </>
    ),
  },
  {
    name: 'Field, TextInput, TextArea, Select',
    use: 'A label, its control, and a hint or an error.',
    show: () => (
      <div className="grid w-full grid-cols-2 gap-4">
        <Field label="Name">
          <TextInput placeholder="Ex: Marketing tutorials" value="" onChange={nothing} />
        </Field>
        <Field label="Focus">
          <TextInput className="focus" value="Warehouse" onChange={nothing} />
        </Field>
        <Field label="Disabled">
          <TextInput disabled value="Warehouse" onChange={nothing} />
        </Field>
        <Field label="Server" error="This address does not answer.">
          <TextInput value="ftp.larkfield" onChange={nothing} />
        </Field>
        <Field label="Language" hint="Guides are written in this language.">
          <Select value="" onChange={nothing}>
            <option>English (UK)</option>
          </Select>
        </Field>
        <Field label="Description">
          <TextArea rows={2} value="What this folder is for." onChange={nothing} />
        </Field>
      </div>
    ),
  },
  {
    name: 'SearchInput, Slider',
    use: 'Filters what stands below it; sets a number by eye.',
    show: () => (
      <div className="grid w-full grid-cols-2 items-center gap-4">
        <Owner start="">
          {(text, set) => (
            <SearchInput placeholder="Search guides..." value={text} onChange={set} />
          )}
        </Owner>
        <Owner start={8}>
          {(width, set) => (
            <Slider
              label="Width"
              min={1}
              max={50}
              value={width}
              shown={`${width} px`}
              onChange={set}
            />
          )}
        </Owner>
      </div>
    ),
  },
  {
    name: 'Checkbox, ToggleSwitch, Segment',
    use: 'A box in a form; a switch for what changes at once; a segment for one of two to four.',
    show: () => (
      <>
        <Owner start>
          {(on, set) => (
            <Checkbox checked={on} onChange={set}>
              Subtitles
            </Checkbox>
          )}
        </Owner>
        <Checkbox checked disabled onChange={nothing}>
          Disabled
        </Checkbox>
        <Owner start>
          {(on, set) => <ToggleSwitch title="Shadow" checked={on} onChange={set} />}
        </Owner>
        <ToggleSwitch title="Off" checked={false} onChange={nothing} />
        <ToggleSwitch title="Disabled" checked disabled onChange={nothing} />
        <Owner start="list">
          {(view, set) => (
            <Segment
              label="View"
              value={view}
              onChange={set}
              choices={[
                { value: 'list', label: 'List', icon: 'view_list' },
                { value: 'cards', label: 'Cards', icon: 'grid_view' },
              ]}
            />
          )}
        </Owner>
        <Owner start="users">
          {(tab, set) => (
            <Segment
              label="Part"
              value={tab}
              onChange={set}
              choices={[
                { value: 'users', label: 'Users' },
                { value: 'reports', label: 'Reports' },
              ]}
            />
          )}
        </Owner>
      </>
    ),
  },
  {
    name: 'Menu, MenuItem, SubMenu, ContextMenu',
    use: 'Choices that act at once, with nothing to type.',
    show: () => (
      <>
        <Menu
          button={(props) => (
            <Button icon="expand_more" {...props}>
              Menu
            </Button>
          )}
        >
          <MenuItem icon={<RecordGradientIcon />} onSelect={nothing}>
            Record Screen
          </MenuItem>
          <MenuItem icon="content_copy" shortcut="Ctrl + D" onSelect={nothing}>
            Duplicate
          </MenuItem>
          <MenuItem icon="sort" checked onSelect={nothing}>
            Modification date
          </MenuItem>
          <MenuItem icon="cloud_download" disabled onSelect={nothing}>
            Download
          </MenuItem>
          <MenuItem icon="cloud_upload" busy onSelect={nothing}>
            Uploading...
          </MenuItem>
          <SubMenu icon="drive_file_move" label="Move">
            <MenuItem onSelect={nothing}>Finance</MenuItem>
            <MenuItem onSelect={nothing}>Warehouse</MenuItem>
          </SubMenu>
          <hr />
          <MenuItem icon="delete" danger onSelect={nothing}>
            Delete
          </MenuItem>
        </Menu>
        <Menu end button={(props) => <IconButton icon="more_vert" title="Options" {...props} />}>
          <MenuItem onSelect={nothing}>Level with the right edge</MenuItem>
        </Menu>
        <SamplePopup />
      </>
    ),
  },
];
