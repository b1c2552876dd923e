/** The class that colours a result: right, right but at a loss of rating, or wrong. */
export function outcomeClass(correct: boolean, ratingChange = 0): string {
  if (!correct) return 'ov-wrong';
  return ratingChange < 0 ? 'ov-correct-lost-rating' : 'ov-correct';
}
