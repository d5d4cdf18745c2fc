import { buildForPhone } from './bundle'

await buildForPhone()
