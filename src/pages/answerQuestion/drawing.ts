// The two heavy libraries behind a printed set, loaded as one.
export { default as html2canvas } from 'html2canvas-pro'
export { jsPDF } from 'jspdf'
