import { createContext, use, useId, type ComponentProps, type ReactNode } from 'react';
import { Icon } from './Icon';

interface FieldContext {
  readonly id: string;
  readonly note: string | undefined;
  readonly invalid: boolean;
}

const Context = createContext<FieldContext | undefined>(undefined);

interface FieldProps {
  readonly label: ReactNode;
  /** A line of help under the control. */
  readonly hint?: ReactNode;
  /** What is wrong with the value and what to do about it. Takes the place of the hint. */
  readonly error?: ReactNode;
  readonly className?: string;
  /** The id of the control, for code that looks for it. */
  readonly id?: string;
  /** One TextInput, TextArea or Select. */
  readonly children: ReactNode;
}

/** A label, its control and a hint or an error, joined for mouse, keyboard and screen reader. */
export function Field({ label, hint, error, className = '', id: given, children }: FieldProps) {
  const made = useId();
  const id = given ?? made;
  const note = error || hint;
  return (
    <div className={`field ${className}`}>
      <label htmlFor={id}>{label}</label>
      <Context value={{ id, note: note ? `${id}-note` : undefined, invalid: Boolean(error) }}>
        {children}
      </Context>
      {note && (
        <small
          id={`${id}-note`}
          className={error ? 'error' : undefined}
          role={error ? 'alert' : undefined}
        >
          {note}
        </small>
      )}
    </div>
  );
}

function useField() {
  const field = use(Context);
  return field && { id: field.id, 'aria-describedby': field.note, 'aria-invalid': field.invalid };
}

/** What a control shows, and where it reports a change. The owner keeps the value. */
interface Controlled {
  readonly value: string;
  onChange(value: string): void;
}

type Native<Tag extends 'input' | 'textarea' | 'select'> = Omit<
  ComponentProps<Tag>,
  keyof Controlled
> &
  Controlled;

/** One line of text. Inside a Field it needs no label of its own, elsewhere an `aria-label`. */
export function TextInput({ className = '', onChange, ...rest }: Native<'input'>) {
  return (
    <input
      {...useField()}
      {...rest}
      className={`input ${className}`}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

/** Filters what stands below it while one types. The placeholder names it, too. */
export function SearchInput({
  className = '',
  ...rest
}: Native<'input'> & { readonly placeholder: string }) {
  return (
    <div className={`relative ${className}`}>
      <Icon name="search" className="absolute top-2.5 left-3 text-[20px] text-muted" />
      <TextInput type="search" aria-label={rest.placeholder} {...rest} className="pl-10" />
    </div>
  );
}

/** Several lines of text. */
export function TextArea({ className = '', onChange, ...rest }: Native<'textarea'>) {
  return (
    <textarea
      {...useField()}
      {...rest}
      className={`input ${className}`}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

/** One of several values that one does not need to see at once; its children are `<option>`s. */
export function Select({ className = '', onChange, ...rest }: Native<'select'>) {
  return (
    <select
      {...useField()}
      {...rest}
      className={`select ${className}`}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}
