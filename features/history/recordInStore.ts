type FieldOf<State, Value> = {
  [Field in keyof State]: [State[Field], Value] extends [Value, State[Field]] ? Field : never
}[keyof State]

/** What a store calls each part of a record that it keeps in its own fields. */
export type FieldNames<State, Record> = { [Part in keyof Record]: FieldOf<State, Record[Part]> }

/** Reads and writes such a record under its own names, so that several stores can share its rules. */
export function storeFields<State extends object, Record extends object>(
  names: FieldNames<State, Record>,
  get: () => State,
  set: (changes: Partial<State>) => void,
) {
  const parts = Object.keys(names) as (keyof Record)[]
  return {
    read(): Record {
      const state = get()
      return Object.fromEntries(parts.map(part => [part, state[names[part]]])) as Record
    },
    write(changes: Partial<Record>): void {
      const changed = parts.filter(part => part in changes)
      set(Object.fromEntries(changed.map(part => [names[part], changes[part]])) as Partial<State>)
    },
  }
}
