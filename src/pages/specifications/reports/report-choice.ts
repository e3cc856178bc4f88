import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import type { ReportChapter, ReportDocument } from '../../../services/specifications/report-request';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { OpenSpecification } from '../open-specification';
import { chaptersOf } from './report-chapters';

/**
 * What goes into the next report of the open specification. The screen that holds the tabs provides it: who corrects a
 * text on another tab finds his choice again.
 */
@Injectable()
export class ReportChoice {
  private readonly open = inject(OpenSpecification);
  private readonly user = inject(CurrentUser);
  private readonly suggested = computed((): ReportChapter[] => {
    const specification = this.open.specification();
    const mayChoose = this.user.may(Permission.FILL_REPORT_CHAPTERS_AT_SPECIFICATION_REPORTS_PAGE_QUORVANE_APP);
    return specification ? chaptersOf(specification, mayChoose) : [];
  });
  /** By their ids, only the chapters that differ from what is suggested, which follows from the types. */
  private readonly switched = signal<ReadonlyMap<string, boolean>>(new Map());
  private readonly order = signal<readonly string[]>([]);
  private readonly chosen = signal<ReadonlySet<string>>(new Set());

  /** The address of the chosen template. Each system set has its own, so with another set none is chosen. */
  readonly template = linkedSignal({
    source: computed(() => this.open.specification()?.system_set_id ?? null),
    computation: () => '',
  });
  readonly chapters = computed(() =>
    this.suggested().map((chapter) => ({ ...chapter, value: this.switched().get(chapter.id) ?? chapter.value })),
  );

  switch({ id, value }: ReportChapter): void {
    const isSuggested = this.suggested().some((chapter) => chapter.id === id && chapter.value !== value);
    const others = [...this.switched()].filter(([other]) => other !== id);
    this.switched.set(new Map(isSuggested ? others : [...others, [id, !value]]));
  }

  isChosen({ url }: ReportDocument): boolean {
    return this.chosen().has(url);
  }

  toggle({ url }: ReportDocument): void {
    this.chosen.update((chosen) => {
      const next = new Set(chosen);
      if (!next.delete(url)) next.add(url);
      return next;
    });
  }

  reorder(documents: readonly ReportDocument[]): void {
    this.order.set(documents.map(({ url }) => url));
  }

  /** In the order that the user gave them. New ones follow. */
  inOrder(documents: readonly ReportDocument[]): ReportDocument[] {
    const order = this.order();
    const place = ({ url }: ReportDocument) => (order.includes(url) ? order.indexOf(url) : order.length);
    return [...documents].sort((a, b) => place(a) - place(b));
  }
}
