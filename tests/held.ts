/**
 * Answers that wait until the test gives them: `next` answers the oldest request, `waiting` holds all that are open.
 */
export function held<Answer = unknown>() {
  const waiting: ((answer: Answer) => void)[] = []
  return {
    answer: () => new Promise<Answer>(resolve => waiting.push(resolve)),
    waiting,
    next: (answer: Answer) => waiting.shift()!(answer),
  }
}
