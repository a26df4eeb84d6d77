/** Keeps sounds in the order in which they were requested, even if they arrive in another order. */
export class SoundQueue {
  #requestedCount = 0
  /** Sounds that can't be played yet, because an earlier one is missing. Null if loading failed. */
  readonly #early = new Map<number, Blob | null>()
  /** Index of the first sound that hasn't arrived. */
  #nextIndex = 0
  readonly #ready: Blob[] = []

  /** Called when a sound is requested. Returns its index. */
  reserve(): number {
    return this.#requestedCount++
  }

  /** Called when a requested sound has arrived. Null means that loading it has failed. */
  add(index: number, sound: Blob | null): void {
    this.#early.set(index, sound)
    const { inOrder, next } = drainInOrder(this.#early, this.#nextIndex)
    this.#nextIndex = next
    this.#ready.push(...inOrder)
  }

  /** Removes and returns the next sound if it has arrived. */
  takeNext(): Blob | undefined {
    return this.#ready.shift()
  }

  /** Whether a requested sound hasn't arrived yet. */
  get isWaiting(): boolean {
    return this.#nextIndex < this.#requestedCount
  }
}

/**
 * Removes and returns all consecutive items that start at index `nextIndex`. Items that failed to
 * load (null) are skipped.
 */
function drainInOrder<Item>(itemsByIndex: Map<number, Item | null>, nextIndex: number) {
  const inOrder: Item[] = []
  let next = nextIndex
  while (itemsByIndex.has(next)) {
    const item = itemsByIndex.get(next)
    if (item) inOrder.push(item)
    itemsByIndex.delete(next)
    next++
  }
  return { inOrder, next }
}
