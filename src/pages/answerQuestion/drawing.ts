// The two large libraries that turn a question set into a PDF. They stand in a module of their own, so that the app
// loads them only when the user wants a PDF.
export { default as html2canvas } from 'html2canvas-pro'
export { jsPDF } from 'jspdf'
