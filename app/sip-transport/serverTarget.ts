export interface ServerTarget {
  /** "udp", "tcp", "tls", "ws", "wss", or any other word that the address carried. */
  scheme: string
  host: string
  port: number
}

const schemeNames: Record<string, string> = { sip: 'udp', sips: 'tls' }
/** A PBX listens for plain SIP on ports of its own choice, so there the address has to name one. */
const defaultPorts: Record<string, number> = { ws: 80, wss: 443 }

export function parseServer(server: string): ServerTarget | undefined {
  const [, word, ipv6, name, digits] = /^(\w+):\/\/(?:\[([^\]]+)\]|([^/:[]+))(?::(\d+))?/.exec(server) ?? []
  const host = ipv6 ?? name
  if (!word || !host) return undefined
  const scheme = schemeNames[word.toLowerCase()] ?? word.toLowerCase()
  const port = digits ? Number(digits) : defaultPorts[scheme]
  return port === undefined ? undefined : { scheme, host, port }
}
