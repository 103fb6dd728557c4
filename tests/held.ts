/** Answers that come when the test lets them: `next` gives the one that was asked for first, `waiting` holds all. */
export function held<Answer = unknown>() {
  const waiting: ((answer: Answer) => void)[] = []
  return {
    answer: () => new Promise<Answer>(resolve => waiting.push(resolve)),
    waiting,
    next: (answer: Answer) => waiting.shift()!(answer),
  }
}
