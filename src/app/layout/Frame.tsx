import { Header } from './Header.tsx'
import './frame.css'

/** The one screen: the header, and the conversation below it. */
export function Frame() {
  return (
    <div className="qv-frame">
      <Header />
      <main className="qv-chat-column" />
    </div>
  )
}
