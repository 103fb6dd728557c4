import '../utils/olderViews'
import { sayFailed } from './failure'
import PdfWorker from './pdf.worker?worker'
import './viewer.css'

// A page of its own, without the app: it shows the PDF whose address stands in the query `file`. From another host the
// file comes only if that host lets this one read it (CORS).

const file = new URLSearchParams(location.search).get('file') ?? ''

// The app looks for this mark: without it, there is no viewer at this address.
document.documentElement.dataset.viewer = 'here'

// First of all, as it takes longest to be ready.
const worker = new PdfWorker()
const broken = new Promise<never>((_, reject) => {
  worker.onerror = reject
})

Promise.race([import('./sheets').then(({ show }) => show(file, worker)), broken]).catch(() =>
  sayFailed(document.body),
)
