import '../utils/olderViews'
import { sayFailed } from './failure'
import Reader from './pdf.worker?worker'
import './viewer.css'

// A page of its own, without the app: it shows the PDF whose address stands in the query `file`. From another host the
// file comes only if that host lets this one read it (CORS).

const file = new URLSearchParams(location.search).get('file') ?? ''

// The app asks for it: without it the viewer itself is missing.
document.documentElement.dataset.viewer = 'here'

// First of all, as it takes longest to be ready.
const reader = new Reader()
const broken = new Promise<never>((_, reject) => {
  reader.onerror = reject
})

Promise.race([import('./sheets').then(({ show }) => show(file, reader)), broken]).catch(() =>
  sayFailed(document.body),
)
