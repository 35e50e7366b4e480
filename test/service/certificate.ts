import { createHash, X509Certificate } from 'node:crypto'
import { createSelfSignedCertificate, HashAlgorithm, SignatureAlgorithm } from 'werift'

export interface Certificate {
  key: string
  cert: string
  /** Names it to a browser that is to accept it: `--ignore-certificate-errors-spki-list=…`. */
  fingerprint: string
}

/** For an address that programs reach over TLS alone. Nobody has signed it. */
export async function makeCertificate(): Promise<Certificate> {
  const { certPem, keyPem } = await createSelfSignedCertificate({
    hash: HashAlgorithm.sha256_4,
    signature: SignatureAlgorithm.ecdsa_3,
  })
  const publicKey = new X509Certificate(certPem).publicKey.export({ type: 'spki', format: 'der' })
  return { key: keyPem, cert: certPem, fingerprint: createHash('sha256').update(publicKey).digest('base64') }
}
