// Without the letters and digits that look like others.
const PASSWORD_ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789'

export function generatePassword(length = 16): string {
  const drawn = crypto.getRandomValues(new Uint32Array(length))
  return Array.from(drawn, value => PASSWORD_ALPHABET[value % PASSWORD_ALPHABET.length]).join('')
}
