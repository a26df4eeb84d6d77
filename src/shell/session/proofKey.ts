const utf8 = new TextEncoder()

export function randomToken(byteCount = 32): string {
  return encodeBase64Url(crypto.getRandomValues(new Uint8Array(byteCount)))
}

/**
 * Returns the PKCE challenge, which is the hash of the verifier. The verifier itself is only sent
 * when the sign-in code is exchanged for a token.
 */
export async function pkceChallenge(verifier: string): Promise<string> {
  return encodeBase64Url(await sha256(verifier))
}

export async function sha256Hex(text: string): Promise<string> {
  const bytes = [...(await sha256(text))]
  return bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')
}

async function sha256(text: string): Promise<Uint8Array> {
  return new Uint8Array(await crypto.subtle.digest('SHA-256', utf8.encode(text)))
}

function encodeBase64Url(bytes: Uint8Array): string {
  const text = btoa(String.fromCharCode(...bytes))
  return text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
}
