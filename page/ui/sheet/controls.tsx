/*
 * Lists samples of the buttons, fields, choices, menus and pickers as data: a name, a rule for use
 * and a function that draws the sample. Samples that react get their state from `WithState` or
 * from a small component of their own, while those that just show a look have fixed values and
 * `noop`. The drawing functions must not call hooks themselves, because they run as plain
 * functions inside the render of the sheet.
 */
import { useState, type ReactNode } from 'react';
import { standardFonts } from '#model/annotation/tool-options';
import { Button, IconButton } from '../controls/Button';
import { Checkbox, Segment, ToggleSwitch } from '../controls/choices';
import { CopyButton, CopyIconButton } from '../controls/CopyButton';
import { DateRangeFields } from '../controls/DateRangeFields';
import { Field, SearchInput, Select, TextArea, TextInput } from '../controls/Field';
import { Pagination } from '../controls/Pagination';
import { Slider } from '../controls/Slider';
import { type Sort, SortHeader } from '../controls/SortHeader';
import { Tabs } from '../controls/Tabs';
import { Menu, MenuItem, SubMenu } from '../overlays/Menu';
import { Popup, usePopup } from '../overlays/Popup';
import { ColorPickerInput, NativeColorInput } from '../pickers/ColorPickerInput';
import { FontSelect } from '../pickers/FontSelect';
import { RecordGradientIcon } from '../pictures';
import type { Piece } from './piece';

/**
 * Named after CSS pseudo-classes and given to samples as classes, so that looks which need a mouse
 * or a keyboard can be seen all at once. The empty one is the look at rest. They also serve as
 * React keys, so they must differ.
 */
const states = ['', 'hover', 'focus-visible', 'active'];
/**
 * For samples with a fixed value: a controlled field keeps showing that value whatever the user
 * types.
 */
const noop = () => undefined;

/** Holds the state of a controlled component. */
function WithState<Value>(props: {
  /**
   * Counts for the first render alone; a later change of it does not reset the state.
   */
  readonly start: Value;
  /**
   * A function, not elements: it runs at each render with the current value and the setter.
   */
  children(value: Value, set: (value: Value) => void): ReactNode;
}) {
  // React calls a function given to `useState` or to its setter, so `Value` should be plain data,
  // not a function.
  const [value, set] = useState(props.start);
  return props.children(value, set);
}

/**
 * A component of its own because `usePopup` is a hook, which a `show` function may not call.
 */
function SamplePopup() {
  // One call supplies the props of both the button and the panel. They belong together: with props
  // from two calls, the button would open a different popup than the one drawn below it.
  const popup = usePopup();
  return (
    <>
      <Button icon="filter_list" {...popup.button}>
        Popup
      </Button>
      {popup.open && (
        <Popup {...popup.panel} className="menu grid w-64 gap-4 p-4">
          <Field label="Tag">
            <TextInput value="" onChange={noop} />
          </Field>
          <Button onClick={popup.close}>Apply</Button>
        </Popup>
      )}
    </>
  );
}

function SampleTableHeader() {
  // Holds a single key, so one column at a time is the sorted one. The type argument is needed:
  // without it `direction` would be inferred as any string. There are no rows, so a click changes
  // just the header.
  const [sort, setSort] = useState<Sort<string>>({ key: 'Title', direction: 'asc' });
  return (
    <table className="bg-subtle text-xs">
      <thead>
        <tr>
          {['Title', 'Views', 'Author'].map((key) => (
            <SortHeader key={key} sortKey={key} sort={sort} onSort={setSort} className="p-2">
              {key}
            </SortHeader>
          ))}
        </tr>
      </thead>
    </table>
  );
}

/**
 * The sheet uses `name` as a React key and in the id of the section, such as `light-Button`. A
 * name must therefore be unique across all the lists, not just in this one.
 */
export const controls: readonly Piece[] = [
  {
    name: 'Button',
    use: 'One primary a view. Danger only where something is lost for good. Quiet in toolbars.',
    // One row for each kind and six columns: the four states, then disabled and busy, which makes
    // 4 × 6 = 24 buttons. The column count is written into the class, so another state needs a
    // seventh column, or the rows would run into each other. The keys join kind and state, as in
    // `primaryhover`.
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
    // `aria-pressed` without a value means true and shows a button that stays pressed. The small
    // text buttons stand next to the small icon button so that their heights can be compared.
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
    name: 'CopyButton, CopyIconButton',
    use: 'Copies a text and confirms it for a moment. Without a text it is disabled.',
    // The undefined text shows the disabled look. The iframe is a mere string to be copied and
    // does not become an element of the sheet.
    show: () => (
      <>
        <CopyButton text="https://help.example" />
        <CopyButton text={undefined} />
        <CopyButton small text="<iframe></iframe>" label="Copy code" />
        <CopyIconButton text="https://help.example" title="Copy link" />
      </>
    ),
  },
  {
    name: 'Field, TextInput, TextArea, Select',
    use: 'A label, its control, and a hint or an error.',
    // All values are fixed, so typing changes nothing. Real focus can be in one place at a time,
    // and the Focus sample shows its look through a class instead. Hint and error are given to
    // `Field`, not to the control inside it.
    show: () => (
      <div className="grid w-full grid-cols-2 gap-4">
        <Field label="Name">
          <TextInput placeholder="Ex: Marketing tutorials" value="" onChange={noop} />
        </Field>
        <Field label="Focus">
          <TextInput className="focus" value="Warehouse" onChange={noop} />
        </Field>
        <Field label="Disabled">
          <TextInput disabled value="Warehouse" onChange={noop} />
        </Field>
        <Field label="Server" error="This address does not answer.">
          <TextInput value="ftp.larkfield" onChange={noop} />
        </Field>
        <Field label="Language" hint="Guides are written in this language.">
          <Select value="" onChange={noop}>
            <option>English (UK)</option>
          </Select>
        </Field>
        <Field label="Description">
          <TextArea rows={2} value="What this folder is for." onChange={noop} />
        </Field>
      </div>
    ),
  },
  {
    name: 'SearchInput, Slider',
    use: 'Filters what stands below it; sets a number by eye.',
    // The two samples have separate states, so using one does not redraw the other. `shown` is the
    // readable form of the number and is built from the same value at each render: 8 gives "8 px".
    show: () => (
      <div className="grid w-full grid-cols-2 items-center gap-4">
        <WithState start="">
          {(text, set) => (
            <SearchInput placeholder="Search guides..." value={text} onChange={set} />
          )}
        </WithState>
        <WithState start={8}>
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
        </WithState>
      </div>
    ),
  },
  {
    name: 'Checkbox, ToggleSwitch, Segment',
    use: 'A box in a form; a switch for what changes at once; a segment for one of two to four.',
    // `start` without a value is true, so these samples begin switched on. The ones with `noop`
    // are tied to their value: "Off" stays off when it is clicked. The start value of a segment
    // has to equal the `value` of one of its choices, or none of them would be the current one.
    show: () => (
      <>
        <WithState start>
          {(on, set) => (
            <Checkbox checked={on} onChange={set}>
              Subtitles
            </Checkbox>
          )}
        </WithState>
        <Checkbox checked disabled onChange={noop}>
          Disabled
        </Checkbox>
        <WithState start>
          {(on, set) => <ToggleSwitch title="Shadow" checked={on} onChange={set} />}
        </WithState>
        <ToggleSwitch title="Off" checked={false} onChange={noop} />
        <ToggleSwitch title="Disabled" checked disabled onChange={noop} />
        <WithState start="list">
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
        </WithState>
        <WithState start="users">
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
        </WithState>
      </>
    ),
  },
  {
    name: 'Tabs',
    use: 'The parts of one screen. The arrow keys move between them.',
    // `start` has to be one of the keys below, and `onChange` hands back a key, not a label. The
    // number in the last label is ordinary text that the caller puts there.
    show: () => (
      <div className="w-full">
        <WithState start="data">
          {(tab, set) => (
            <Tabs
              current={tab}
              onChange={set}
              tabs={[
                { key: 'data', label: 'Data' },
                { key: 'categories', label: 'Categories' },
                { key: 'guides', label: 'Published guides (7)' },
              ]}
            />
          )}
        </WithState>
      </div>
    ),
  },
  {
    name: 'DateRangeFields, SortHeader, Pagination',
    use: 'Above, in and below a table. The paging row is absent while there is one page.',
    // Both dates form one value, so the setter takes a whole range and not a single end. Three
    // pages are needed here, because with one page there would be no paging row to look at.
    show: () => (
      <div className="grid w-full gap-4">
        <div className="flex gap-2">
          <WithState start={{ startDate: '2026-01-01', endDate: '2026-01-31' }}>
            {(range, set) => (
              <DateRangeFields labels={['From', 'To']} range={range} onChange={set} />
            )}
          </WithState>
        </div>
        <SampleTableHeader />
        <WithState start={1}>
          {(page, set) => <Pagination page={page} pageCount={3} onChange={set} />}
        </WithState>
      </div>
    ),
  },
  {
    name: 'Menu, MenuItem, SubMenu, ContextMenu',
    use: 'Choices that act at once, with nothing to type.',
    // `Menu` hands its button the props it needs through a function, so the caller can choose any
    // kind of button but has to spread them onto it. They are spread last and so win over props of
    // the same name. An icon can be the name of a glyph or an element, as in the first item.
    show: () => (
      <>
        <Menu
          button={(props) => (
            <Button icon="expand_more" {...props}>
              Menu
            </Button>
          )}
        >
          <MenuItem icon={<RecordGradientIcon />} onSelect={noop}>
            Record Screen
          </MenuItem>
          <MenuItem icon="content_copy" shortcut="Ctrl + D" onSelect={noop}>
            Duplicate
          </MenuItem>
          <MenuItem icon="sort" checked onSelect={noop}>
            Modification date
          </MenuItem>
          <MenuItem icon="cloud_download" disabled onSelect={noop}>
            Download
          </MenuItem>
          <MenuItem icon="cloud_upload" busy onSelect={noop}>
            Uploading...
          </MenuItem>
          <SubMenu icon="drive_file_move" label="Move">
            <MenuItem onSelect={noop}>Finance</MenuItem>
            <MenuItem onSelect={noop}>Warehouse</MenuItem>
          </SubMenu>
          <hr />
          <MenuItem icon="delete" danger onSelect={noop}>
            Delete
          </MenuItem>
        </Menu>
        <Menu end button={(props) => <IconButton icon="more_vert" title="Options" {...props} />}>
          <MenuItem onSelect={noop}>Level with the right edge</MenuItem>
        </Menu>
        <SamplePopup />
      </>
    ),
  },
  {
    name: 'FontSelect, ColorPickerInput, NativeColorInput',
    use: "The palette stays inside the page: use it where a window on top would cover the platform's chooser.",
    // The fonts come from the model, not from a list kept here, so the sample follows any change
    // there. Each picker has its own state, so a colour chosen in one leaves the other alone and
    // the two can be compared.
    show: () => (
      <div className="grid w-56 gap-4">
        <WithState start="Georgia">
          {(value, set) => (
            <FontSelect label="Font" fonts={standardFonts} value={value} onChange={set} />
          )}
        </WithState>
        <WithState start="#3b82f6">
          {(value, set) => <ColorPickerInput value={value} onChange={set} />}
        </WithState>
        <WithState start="#ef4444">
          {(value, set) => <NativeColorInput value={value} onChange={set} />}
        </WithState>
      </div>
    ),
  },
];
