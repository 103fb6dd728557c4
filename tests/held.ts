/**
 * Answers that the test gives by hand, in place of the server or of a service of the phone, to decide when each request
 * ends. `answer` stands in for the server, and lets each request wait. `waiting` holds the functions that answer the
 * requests. `next` calls the first of them and removes it.
 */
export function held<Answer = unknown>() {
  const waiting: ((answer: Answer) => void)[] = []
  return {
    answer: () => new Promise<Answer>(resolve => waiting.push(resolve)),
    waiting,
    next: (answer: Answer) => waiting.shift()!(answer),
  }
}
