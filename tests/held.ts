/**
 * Answers that the test gives by hand, in place of the server or of a service of the phone, to decide when each request
 * ends. `answer` lets a request wait, `next` answers the oldest one, and `waiting` has a function for each request that
 * still waits.
 */
export function held<Answer = unknown>() {
  const waiting: ((answer: Answer) => void)[] = []
  return {
    answer: () => new Promise<Answer>(resolve => waiting.push(resolve)),
    waiting,
    next: (answer: Answer) => waiting.shift()!(answer),
  }
}
