/** Plays back sounds in the order in which they were requested, even if they arrive in another. */
export class SoundQueue {
  #requestedCount = 0
  #nextPlace = 0
  /** Sounds that have arrived, by place. Null if a sound couldn't be loaded. */
  readonly #received = new Map<number, Blob | null>()

  /** Called when a sound is requested. Returns its place in the queue, which starts at 0. */
  reserve(): number {
    return this.#requestedCount++
  }

  add(place: number, sound: Blob | null): void {
    this.#received.set(place, sound)
  }

  /** Removes and returns the next sound if it has arrived. Skips those that couldn't be loaded. */
  takeNext(): Blob | null {
    while (this.#received.has(this.#nextPlace)) {
      const sound = this.#received.get(this.#nextPlace)
      this.#received.delete(this.#nextPlace)
      this.#nextPlace++
      if (sound) return sound
    }
    return null
  }

  /** Whether some of the requested sounds have neither been taken nor skipped. */
  get hasMore(): boolean {
    return this.#nextPlace < this.#requestedCount
  }
}
