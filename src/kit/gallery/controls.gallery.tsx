import type { GalleryEntry } from './entries.ts'

export default {
  title: 'Plain controls',
  examples: {
    Fields: () => (
      <div className="qv-gallery-row">
        <input aria-label="Task" placeholder="Add a task..." />
        <select aria-label="Priority" defaultValue="Med">
          <option>High</option>
          <option>Med</option>
        </select>
        <input aria-label="Due" type="date" defaultValue="2026-12-22" />
        <input aria-label="Amount" defaultValue="x" aria-invalid="true" />
        <input aria-label="Closed" defaultValue="Can't be changed" disabled />
        <textarea aria-label="Note" rows={2} defaultValue="Dana opened it twice yesterday." />
      </div>
    ),
    'Choices and the rest': () => (
      <div className="qv-gallery-row">
        <input aria-label="Open" type="checkbox" />
        <input aria-label="Done" type="checkbox" defaultChecked />
        <input
          aria-label="Some"
          type="checkbox"
          ref={(box) => {
            if (box) box.indeterminate = true
          }}
        />
        <input aria-label="Weekly" type="radio" name="plain" />
        <input aria-label="Daily" type="radio" name="plain" defaultChecked />
        <input aria-label="Off" type="checkbox" disabled defaultChecked />
        <input aria-label="Speed" type="range" />
        <input aria-label="Color" type="color" defaultValue="#6fd3a0" />
        <progress aria-label="Sent" value={0.6} />
        <input aria-label="Picture" type="file" />
      </div>
    ),
    'Words in a text': () => (
      <p>
        Press <kbd>Enter</kbd> or read <a href="#controls">the guide</a>: <code>qv-theme</code>, 👍
        🎉
      </p>
    ),
  },
} satisfies GalleryEntry
