/** Passes on only the reply to the latest request: earlier ones are no longer wanted. */
export class LatestReply {
  private _wanted: Promise<unknown> | undefined;

  /** Settles like `request`, unless another request or `forget` comes first. Then it stays pending for ever. */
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
