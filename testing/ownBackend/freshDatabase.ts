import { randomBytes } from 'node:crypto'
import pg from 'pg'

/** An empty database on the server of `DATABASE_URL`, if there is one. Its owner has no right beyond it. */
export async function freshDatabase() {
  if (!process.env.DATABASE_URL) return undefined
  const url = new URL(process.env.DATABASE_URL)
  const name = `fresh_${randomBytes(8).toString('hex')}`
  const run = async (...statements: string[]) => {
    const server = new pg.Client({ connectionString: process.env.DATABASE_URL })
    await server.connect()
    for (const statement of statements) await server.query(statement)
    await server.end()
  }
  await run(`create role ${name} login password '${name}'`, `create database ${name} owner ${name}`)
  return {
    url: String(Object.assign(url, { username: name, password: name, pathname: name })),
    drop: () => run(`drop database ${name} with (force)`, `drop role ${name}`),
  }
}
