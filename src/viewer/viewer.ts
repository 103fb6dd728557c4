import '../utils/olderViews'
import { sayFailed } from './failure'
import PdfWorker from './pdf.worker?worker'
import './viewer.css'

// This page is a PDF viewer that runs without the rest of the app. The parameter `file` in its address is the address
// of the PDF. A PDF on another host loads only if that host allows it (CORS).

const file = new URLSearchParams(location.search).get('file') ?? ''

// The page that shows this viewer in a frame looks for this mark. Without it, the page tells the user that the viewer
// couldn't be loaded.
document.documentElement.dataset.viewer = 'here'

// The worker is started first, as it takes longest to be ready.
const worker = new PdfWorker()
const broken = new Promise<never>((_, reject) => {
  worker.onerror = reject
})

Promise.race([import('./sheets').then(({ show }) => show(file, worker)), broken]).catch(() =>
  sayFailed(document.body),
)
