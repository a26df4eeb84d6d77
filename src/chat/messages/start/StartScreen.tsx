import './start.css'

/** What an empty conversation says. */
export function StartScreen() {
  return (
    <div className="qv-start">
      <h1>How Can I Help?</h1>
      <p>Try one of these, or just type anything.</p>
    </div>
  )
}
