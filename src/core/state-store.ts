import { BehaviorSubject, distinctUntilChanged, map, type Observable } from 'rxjs';

/** Observable state of a service. The record is replaced on every change, never changed in place. */
export abstract class StateStore<State extends object> {
  private current: State;
  private readonly undelivered: State[] = [];
  private readonly subject: BehaviorSubject<State>;
  readonly state$: Observable<State>;

  constructor(initial: State) {
    this.current = initial;
    this.subject = new BehaviorSubject(initial);
    this.state$ = this.subject.asObservable();
  }

  get state(): State {
    return this.current;
  }

  select<Value>(selector: (state: State) => Value): Observable<Value> {
    return this.state$.pipe(map(selector), distinctUntilChanged());
  }

  setState(partial: Partial<State>): void {
    this.current = { ...this.current, ...partial };
    this.undelivered.push(this.current);
    // A subscriber that changes the state while it is called must not let those after it see the older state last.
    if (this.undelivered.length > 1) return;
    for (; this.undelivered.length > 0; this.undelivered.shift()) this.subject.next(this.undelivered[0]);
  }
}
