import { setTimeout as sleep } from 'node:timers/promises';
import { type Bridge, type Call, LATER, Refusal, type System } from './bridge';

export interface Place {
  latitude: number;
  longitude: number;
}

/** What a phone and its user take for an answer, in milliseconds. */
const MOMENT = 300;

/** Finds the phone, as its system does. */
export class Position {
  private readonly watches = new Map<string, Call>();
  private waiting: Call[] = [];
  private isAllowed = false;
  private refuse?: (reason: Refusal) => void;
  private last;

  /** The phone was at this place an hour ago and has not looked since. */
  constructor(
    private readonly system: System,
    private readonly bridge: () => Bridge,
    place: Place,
  ) {
    this.last = fix(place, Date.now() - 3_600_000);
  }

  readonly plugIn = {
    getCurrentPosition: async (_: object, call: Call) => {
      await this.permit();
      if (this.system === 'android' || this.watches.size) return this.known;
      this.waiting.push(call);
      return LATER;
    },
    watchPosition: async (_: object, call: Call) => {
      await this.permit();
      this.watches.set(call.callbackId, call);
      await this.bridge().answer(call, this.known);
      return LATER;
    },
    clearWatch: ({ id }: { id: string }) => void this.watches.delete(id),
  };

  /** After a moment the phone knows that it is there. Until it moves again, it has no news for a watch. */
  async find(place: Place): Promise<void> {
    await sleep(MOMENT);
    this.last = fix(place, Date.now());
    const asked = [...this.waiting.splice(0), ...this.watches.values()];
    await Promise.all(asked.map((call) => this.bridge().answer(call, this.last)));
  }

  /** Android looks anew. Beside a watch, an iPhone gives what it knew last, however long ago. */
  private get known() {
    return this.system === 'android' ? { ...this.last, timestamp: Date.now() } : this.last;
  }

  /** While Android asks its user, a second question takes the place of the first, which counts as refused. */
  private async permit(): Promise<void> {
    if (this.system === 'ios' || this.isAllowed) return;
    this.refuse?.(new Refusal('Location permission request was denied.', 'OS-PLUG-GLOC-0003'));
    await new Promise<void>((resolve, reject) => {
      this.refuse = reject;
      setTimeout(() => {
        this.isAllowed = true;
        resolve();
      }, MOMENT);
    });
  }
}

const fix = ({ latitude, longitude }: Place, timestamp: number) => ({
  timestamp,
  coords: { latitude, longitude, accuracy: 8, altitude: null, speed: null, heading: null },
});
