import type { Component } from 'vue'

/** All pages. Their file names begin with a small letter, those of a page's parts beside it with a capital. */
export const pageFiles = import.meta.glob<{ default: Component }>('./pages/**/[a-z]*.vue')
