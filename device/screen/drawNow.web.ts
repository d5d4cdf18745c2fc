import { flushSync } from 'react-dom'
import type * as Declared from './drawNow'

export const drawNow: typeof Declared.drawNow = flushSync
