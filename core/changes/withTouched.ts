/** What was changed in a form: the rest may be a colleague's by now, and is not sent along. */
export function touchedFields<Fields extends object>(start: Fields, fields: Fields): Partial<Fields> {
  const touched = Object.entries(fields).filter(([name, value]) => value !== start[name as keyof Fields])
  return Object.fromEntries(touched) as Partial<Fields>
}

/** For a service that takes only the whole record: what was touched, over the latest record. */
export function withTouched<Fields extends object>(latest: Fields, start: Fields, fields: Fields): Fields {
  return { ...latest, ...touchedFields(start, fields) }
}
