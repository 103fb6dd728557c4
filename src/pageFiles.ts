import type { Component } from 'vue'

/**
 * All pages of the app. The file name of a page begins with a small letter. Components that are only a part of a page
 * have names with a capital, so they are left out.
 */
export const pageFiles = import.meta.glob<{ default: Component }>('./pages/**/[a-z]*.vue')
