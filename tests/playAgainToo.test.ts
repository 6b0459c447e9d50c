import { playEveryOther } from './playAgain'

playEveryOther(1)
