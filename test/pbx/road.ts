import dgram from 'node:dgram'
import { once } from 'node:events'
import { claimAddress, type Pbx, SIP_PORT } from './pbx'

/**
 * A router between phone and PBX, for UDP. The PBX sees the router's address, and
 * a datagram for which `loses` says so never arrives.
 */
export async function startRoad(pbx: Pbx, loses: (datagram: string) => boolean = () => false) {
  const { address, release } = await claimAddress()
  const inside = dgram.createSocket('udp4')
  inside.bind(SIP_PORT, address)
  const outside = new Map<number, dgram.Socket>()
  inside.on('message', async (data, phone) => {
    let socket = outside.get(phone.port)
    if (!socket) {
      socket = dgram.createSocket('udp4')
      outside.set(phone.port, socket)
      socket.on('message', answer => {
        if (!loses(answer.toString())) inside.send(answer, phone.port, phone.address)
      })
      socket.on('error', () => {})
      socket.bind(0, address)
    }
    if (!loses(data.toString())) socket.send(data, SIP_PORT, pbx.address)
  })
  await once(inside, 'listening')
  return {
    /** What the phone takes for the PBX. */
    address,
    stop() {
      inside.close()
      for (const socket of outside.values()) socket.close()
      release()
    },
  }
}
