import { playEveryOther } from './playAgain'

playEveryOther(0)
