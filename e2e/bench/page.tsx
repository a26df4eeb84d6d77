import type { ComponentType } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { Streamdown } from 'streamdown'
import { ChatProvider, type VoiceStore } from '../../src/chat/index.ts'
import { createTestChatEngine } from '../../src/chat/engine/fakePorts.ts'
import type { ChatMessage } from '../../src/chat/engine/records.ts'
import AnswerInProgress from '../../src/chat/messages/body/AnswerInProgress.tsx'
import FinishedAnswer from '../../src/chat/messages/body/FinishedAnswer.tsx'
import type { PanelHost } from '../../src/kit/panels/index.ts'
import '../../src/kit/styles/index.css'
import { makeReactSupportPageTranslation } from '../../src/lib/makeReactSupportPageTranslation.ts'
import { createSampleText, type TextName } from './texts.ts'

/**
 * Number of characters that the benchmark adds in each frame. The app adds the same number when a
 * lot of streamed text is waiting to be displayed.
 */
const CHUNK_SIZE = 12

export interface FrameTimes {
  /** Median time per frame, in ms. `max` is the longest time. */
  median: number
  max: number
  /** The highest number of blocks of the answer, such as paragraphs, that changed in one frame. */
  blocks: number
}

// The app observes every change of the page to support browser translation. This takes time, so the
// benchmark has to include it.
makeReactSupportPageTranslation()
const chat = createTestChatEngine()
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

/** Renders an empty answer. `grow` then streams the text into it. */
function setUpRendererBenchmark(rendererName: string, textName: TextName) {
  const Answer = RENDERERS[rendererName]
  if (!Answer) throw new Error(`There is no ${rendererName}.`)
  const container = document.createElement('div')
  document.body.replaceChildren(container)
  const root = createRoot(container)
  const observer = new MutationObserver(() => {})
  observer.observe(container, { childList: true, characterData: true, subtree: true })
  const text = createSampleText(textName, 60_000)
  const measureTextRendering = (renderedLength: number, isFinished = false) => {
    const before = performance.now()
    flushSync(() =>
      root.render(<Answer text={text.slice(0, renderedLength)} isFinished={isFinished} />),
    )
    // Force the layout that the browser does before it paints.
    container.getBoundingClientRect()
    return performance.now() - before
  }

  /** Streams the text into the answer piece by piece, starting at the character index `from`. */
  window.grow = async (from, to) => {
    measureTextRendering(from)
    observer.takeRecords()
    const frameTimes: number[] = []
    let blocks = 0
    for (let end = from + CHUNK_SIZE; end <= to; end += CHUNK_SIZE) {
      frameTimes.push(measureTextRendering(end))
      blocks = Math.max(blocks, countChangedBlocks(observer.takeRecords()))
      // Let timers run, such as those for syntax highlighting.
      await new Promise((done) => setTimeout(done))
    }
    return { median: getMedian(frameTimes), max: Math.max(...frameTimes), blocks }
  }
  window.finish = (length) => measureTextRendering(length, true)
}

const BLOCKS = 'p, li, tr, pre, h1, h2, h3, h4, h5, h6, hr, .qv-code-card'

/**
 * Last known text of each block of the answer, to find the blocks whose text has really changed.
 * Streamed words also lose their animation markup later, which is a mutation without new text.
 */
const lastTexts = new WeakMap<Element, string>()

function countChangedBlocks(records: MutationRecord[]): number {
  const changed = new Set<Element>()
  const addBlockIfTextChanged = (block: Element) => {
    if (lastTexts.get(block) !== block.textContent) changed.add(block)
    lastTexts.set(block, block.textContent)
  }
  for (const { target, addedNodes } of records)
    for (const node of [target, ...addedNodes]) {
      const element = node instanceof Element ? node : node.parentElement
      const block = element?.closest(BLOCKS)
      if (block) addBlockIfTextChanged(block)
    }
  return changed.size
}

const getMedian = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0

declare global {
  interface Window {
    start?: typeof setUpRendererBenchmark
    grow?: (from: number, to: number) => Promise<FrameTimes>
    /** Renders the answer as finished, and returns how long this takes, in ms. */
    finish?: (length: number) => number
  }
}

window.start = setUpRendererBenchmark
