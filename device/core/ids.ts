import { facts } from '../phone/system/facts'

const hex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')

/** A random id of version 4. Browsers offer their own only on secure addresses. */
export function uuid() {
  const bytes = facts.randomBytes(16).map((byte, index) => {
    if (index === 6) return (byte & 0x0f) | 0x40
    return index === 8 ? (byte & 0x3f) | 0x80 : byte
  })
  return hex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

const MD5_SHIFTS = [7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21]

/** For one of the 64 steps: the mixed state, and the number of the message's word that goes with it. */
function md5Mix(step: number, b: number, c: number, d: number): [mixed: number, word: number] {
  if (step < 16) return [(b & c) | (~b & d), step]
  if (step < 32) return [(d & b) | (~d & c), 5 * step + 1]
  if (step < 48) return [b ^ c ^ d, 3 * step + 5]
  return [c ^ (b | ~d), 7 * step]
}

/** MD5 (RFC 1321) of the text's UTF-8 form: good for deriving ids, not for keeping secrets. */
export function md5Hex(text: string) {
  const bytes = new TextEncoder().encode(text)
  const padded = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64)
  padded.set(bytes)
  padded[bytes.length] = 0x80
  const message = new DataView(padded.buffer)
  message.setBigUint64(padded.length - 8, BigInt(bytes.length * 8), true)

  let sums: [number, number, number, number] = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476]
  for (let block = 0; block < padded.length; block += 64) {
    let [a, b, c, d] = sums
    for (let step = 0; step < 64; step++) {
      const [mixed, word] = md5Mix(step, b, c, d)
      const constant = Math.floor(Math.abs(Math.sin(step + 1)) * 2 ** 32)
      const sum = (a + mixed + constant + message.getUint32(block + (word % 16) * 4, true)) | 0
      const shift = MD5_SHIFTS[(step >> 4) * 4 + (step % 4)] ?? 0
      ;[a, b, c, d] = [d, (b + ((sum << shift) | (sum >>> (32 - shift)))) | 0, b, c]
    }
    sums = [(sums[0] + a) | 0, (sums[1] + b) | 0, (sums[2] + c) | 0, (sums[3] + d) | 0]
  }
  return hex(Uint8Array.from(sums.flatMap((sum) => [sum, sum >> 8, sum >> 16, sum >> 24])))
}
