import { Sparkle } from 'lucide-react'
import { session } from '../../lib/session.ts'

export function HeaderTitle() {
  return (
    <div className="qv-header-title">
      <span className="qv-header-mark">
        <Sparkle size={16} aria-hidden />
      </span>
      <strong>{session().displayName ?? 'Quorvin'}</strong>
    </div>
  )
}
