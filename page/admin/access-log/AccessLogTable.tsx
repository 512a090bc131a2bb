import { useVirtualizer } from '@tanstack/react-virtual';
import { useRef } from 'react';
import type { AccessLogEntry } from '#model/account/logs';
import { EmptyRow, Table, TextCell } from '../tables';

interface Props {
  readonly entries: readonly AccessLogEntry[];
  /** False if there are entries, even when the filters hide them all. */
  readonly isPeriodEmpty: boolean;
}

const ROW_HEIGHT = 40;
/** Rows rendered beyond each edge. They also make up for the header, which the offsets leave out. */
const OVERSCAN = 10;
const SHOWN_ID_LENGTH = 8;

/** Renders only the rows in view, between two spacers. */
export function AccessLogTable({ entries, isPeriodEmpty }: Props) {
  const scroller = useRef<HTMLDivElement>(null);
  // oxlint-disable-next-line react/incompatible-library -- the build does not use the React Compiler
  const virtualizer = useVirtualizer({
    count: entries.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: OVERSCAN,
  });
  const items = virtualizer.getVirtualItems();
  const above = items[0]?.start ?? 0;
  const below = virtualizer.getTotalSize() - (items.at(-1)?.end ?? 0);
  return (
    <Table
      scrollRef={scroller}
      className="table-fixed"
      aria-rowcount={entries.length + 1}
      header={
        <>
          <th className="w-56">Fecha</th>
          <th>Usuario</th>
          <th>Email</th>
          <th className="w-36">Rol</th>
          <th className="w-32">Versión</th>
        </>
      }
    >
      {isPeriodEmpty && <EmptyRow columns={5} text="No hay registros de acceso en este periodo." />}
      {above > 0 && <tr aria-hidden style={{ height: above }} />}
      {items.map(({ index }) => {
        const entry = entries[index];
        return entry && <AccessRow key={entry.id} entry={entry} index={index} />;
      })}
      {below > 0 && <tr aria-hidden style={{ height: below }} />}
    </Table>
  );
}

function AccessRow({ entry, index }: { readonly entry: AccessLogEntry; readonly index: number }) {
  return (
    // The header is row 1.
    <tr aria-rowindex={index + 2} style={{ height: ROW_HEIGHT }}>
      <TextCell text={new Date(entry.timestamp).toLocaleString()} />
      {entry.username ? (
        <TextCell text={entry.username} />
      ) : (
        <td className="truncate text-muted italic">
          Desconocido ({entry.userId.slice(0, SHOWN_ID_LENGTH)}...)
        </td>
      )}
      <TextCell text={entry.email} />
      <td className="truncate capitalize">{entry.role}</td>
      <TextCell text={entry.version} />
    </tr>
  );
}
