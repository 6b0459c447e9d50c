import { whenBuilt } from './build'

await whenBuilt()
