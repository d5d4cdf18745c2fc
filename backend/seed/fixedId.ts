import { createHash } from 'node:crypto'

/** The same id for the same name on every installation, in the form that the app's links expect. */
export const fixedId = (name: string) =>
  createHash('sha256')
    .update(name)
    .digest('hex')
    .replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/, '$1-$2-8$3-a$4-$5')
