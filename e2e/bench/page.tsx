import type { ComponentType } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { Streamdown } from 'streamdown'
import { ChatProvider, createChatEngine, type VoiceStore } from '../../src/chat/index.ts'
import type { ChatMessage } from '../../src/chat/engine/records.ts'
import AnswerInProgress from '../../src/chat/messages/body/AnswerInProgress.tsx'
import FinishedAnswer from '../../src/chat/messages/body/FinishedAnswer.tsx'
import type { PanelHost } from '../../src/kit/panels/index.ts'
import '../../src/kit/styles/index.css'
import { withstandTranslation } from '../../src/lib/withstandTranslation.ts'
import { textOf, type TextName } from './texts.ts'

/** Characters for each frame: what the conversation shows when much is waiting. */
const PIECE = 12

export interface Work {
  /** For a frame, in ms: what is usual, and the most. */
  usual: number
  most: number
  /** The most blocks that one piece changed. */
  blocks: number
}

// As the app does: it follows each change of the page.
withstandTranslation()
const chat = createChatEngine()
const voice = {} as VoiceStore
const host = {} as PanelHost

interface AnswerProps {
  text: string
  isFinished: boolean
}

const RENDERERS: Record<string, ComponentType<AnswerProps>> = {
  ours: ({ text, isFinished }) => (
    <ChatProvider chat={chat} voice={voice} host={host}>
      {isFinished ? (
        <FinishedAnswer message={{ content: text } as ChatMessage} />
      ) : (
        <AnswerInProgress content={text} />
      )}
    </ChatProvider>
  ),
  streamdown: ({ text }) => <Streamdown>{text}</Streamdown>,
}

/** An answer that has no characters yet. */
function start(renderer: string, name: TextName) {
  const Answer = RENDERERS[renderer]
  if (!Answer) throw new Error(`There is no ${renderer}.`)
  const place = document.createElement('div')
  document.body.replaceChildren(place)
  const root = createRoot(place)
  const watcher = new MutationObserver(() => {})
  watcher.observe(place, { childList: true, characterData: true, subtree: true })
  const text = textOf(name, 60_000)
  const show = (end: number, isFinished = false) => {
    const before = performance.now()
    flushSync(() => root.render(<Answer text={text.slice(0, end)} isFinished={isFinished} />))
    // What the browser does before it paints.
    place.getBoundingClientRect()
    return performance.now() - before
  }

  /** Lets it grow piece by piece, from wherever it is. */
  window.grow = async (from, to) => {
    show(from)
    watcher.takeRecords()
    const works: number[] = []
    let blocks = 0
    for (let end = from + PIECE; end <= to; end += PIECE) {
      works.push(show(end))
      blocks = Math.max(blocks, changedBlocks(watcher.takeRecords()))
      // Colours and the like have their turn.
      await new Promise((done) => setTimeout(done))
    }
    return { usual: middle(works), most: Math.max(...works), blocks }
  }
  window.finish = (length) => show(length, true)
}

const BLOCKS = 'p, li, tr, pre, h1, h2, h3, h4, h5, h6, hr, .qv-code-card'

/** Words that have appeared become plain later; that changes no text. */
const texts = new WeakMap<Element, string>()

function changedBlocks(records: MutationRecord[]): number {
  const changed = new Set<Element>()
  const note = (block: Element) => {
    if (texts.get(block) !== block.textContent) changed.add(block)
    texts.set(block, block.textContent)
  }
  for (const { target, addedNodes } of records)
    for (const node of [target, ...addedNodes]) {
      const element = node instanceof Element ? node : node.parentElement
      const block = element?.closest(BLOCKS)
      if (block) note(block)
    }
  return changed.size
}

const middle = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0

declare global {
  interface Window {
    start?: typeof start
    grow?: (from: number, to: number) => Promise<Work>
    /** The time that it takes, in ms. */
    finish?: (length: number) => number
  }
}

window.start = start
