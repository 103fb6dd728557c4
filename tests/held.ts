/** Answers that come when the test lets them: `next` gives the one that was asked for first, `waiting` holds all. */
export function held() {
  const waiting: ((answer: unknown) => void)[] = []
  return {
    answer: () => new Promise(resolve => waiting.push(resolve)),
    waiting,
    next: (answer: unknown) => waiting.shift()!(answer),
  }
}
