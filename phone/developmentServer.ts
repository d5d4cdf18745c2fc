/** Where a development build looks for the server that its script came from. There is none. */
export const DEVELOPMENT_SERVER = 'http://development.phone/'

export const isOfDevelopment = (url: string) => url.replace(/^ws/, 'http').startsWith(DEVELOPMENT_SERVER)
