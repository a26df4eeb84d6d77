import { ArrowLeft, ArrowRight } from 'lucide-react'

/** Drawn, since many fonts lack the sign; the text keeps it. */
export function Arrow({ sign }: { sign: '←' | '→' }) {
  const Drawing = sign === '←' ? ArrowLeft : ArrowRight
  return (
    <>
      <Drawing aria-hidden />
      <span className="qv-hidden-text">{sign}</span>
    </>
  )
}
