import http from 'node:http'
import https from 'node:https'
import type { ClientRequest, ClientRequestConstructorOptions } from 'electron'

/** Requests of the host itself, as the updater makes them: Node's are alike enough. */
export const net = {
  request({ session: _, ...options }: ClientRequestConstructorOptions): ClientRequest {
    // By a "session" Node means one of TLS.
    const { request } = options.protocol === 'https:' ? https : http
    return request(options as http.RequestOptions) as unknown as ClientRequest
  },
}
