/** Lets only the last of several requests be answered: what was asked before it is no longer wanted. */
export class LatestReply {
  private _wanted: Promise<unknown> | undefined;

  /** The request's reply or failure, which never comes when another follows, or after `forget`. */
  of<Reply>(request: Promise<Reply>): Promise<Reply> {
    this._wanted = request;
    return new Promise((resolve, reject) => {
      const ifWanted =
        <Outcome>(settle: (outcome: Outcome) => void) =>
        (outcome: Outcome) => {
          if (request === this._wanted) settle(outcome);
        };
      request.then(ifWanted(resolve), ifWanted(reject));
    });
  }

  /** Drops the reply that is on its way. */
  forget(): void {
    this._wanted = undefined;
  }
}
