// Makes the files that are derived from others and kept out of git: every `generated/` folder.
const generators: (() => Promise<void>)[] = []

await Promise.all(generators.map((generate) => generate()))
