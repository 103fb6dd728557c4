// The two large libraries that make the PDF of a set. Together in a module of their own, they load only when needed.
export { default as html2canvas } from 'html2canvas-pro'
export { jsPDF } from 'jspdf'
