const reserved = /[\s"'\\><~|&;$*?#()`]/

/** The Exec value that runs exactly these arguments, followed by the address to open. */
export function execValue(command: readonly string[]): string {
  // GNOME looks for the program before it reads "%%" as "%", and would not find it.
  const runner = command[0]?.includes('%') ? ['env'] : []
  return [...runner, ...command.map(quote), '%u'].join(' ')
}

/**
 * Two rules apply one after the other: that of quoted arguments, and that of
 * any text in the file. Plain paths stay bare, since xdg-open takes quotes
 * around the program for a part of its name.
 */
function quote(argument: string): string {
  const escaped = argument.replaceAll('%', '%%')
  if (!reserved.test(argument)) return escaped
  return fileText(`"${escaped.replace(/["`$\\]/g, '\\$&')}"`)
}

const escapes: Record<string, string> = { '\\': '\\\\', '\n': '\\n', '\t': '\\t', '\r': '\\r' }

const fileText = (text: string) => text.replace(/[\\\n\t\r]/g, character => escapes[character]!)
