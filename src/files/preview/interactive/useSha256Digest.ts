import { useEffect, useState } from 'react'

/**
 * Returns the SHA-256 hash of a text in hexadecimal. Null until it has been calculated, and always
 * on pages without HTTPS.
 */
export function useSha256Digest(text: string | null): string | null {
  const [result, setResult] = useState<{ text: string | null; digest: string }>()
  useEffect(() => {
    if (text === null) return undefined
    let isCurrent = true
    void calculateSha256Digest(text).then((digest) => {
      if (isCurrent) setResult({ text, digest })
    })
    return () => {
      isCurrent = false
    }
  }, [text])
  return (result?.text === text && result?.digest) || null
}

async function calculateSha256Digest(text: string): Promise<string> {
  try {
    const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
    return Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('')
  } catch {
    return ''
  }
}
