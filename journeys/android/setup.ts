export { buildForPhone as default } from '../../phone/bundle'
