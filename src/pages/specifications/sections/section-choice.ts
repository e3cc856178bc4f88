import { computed, inject, Injectable } from '@angular/core';
import { LoggerService } from '../../../core/logger.service';
import { TranslationService } from '../../../core/translation.service';
import type { Section } from '../../../database/entities/specifications/section';
import type { SpecificationSection } from '../../../database/entities/specifications/specification-section';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { SectionGroupService } from '../../../services/specifications/section-group.service';
import { plainText, SectionService } from '../../../services/specifications/section.service';
import { SpecificationBuildingPartService } from '../../../services/specifications/specification-building-part.service';
import { SpecificationSectionService } from '../../../services/specifications/specification-section.service';
import { liveRead } from '../../../shared/lists/live-read';
import type { DialogText } from '../../../shared/ui/confirm-dialog.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { OpenSpecification } from '../open-specification';

const DIALOGS = 'sections.message.dialog';

/** Which texts of the catalogue go into the open specification. A chosen one is a copy, which the user can change. */
@Injectable()
export class SectionChoice {
  private readonly buildingParts = inject(SpecificationBuildingPartService);
  private readonly catalogue = inject(SectionService);
  private readonly confirm = inject(ConfirmService);
  private readonly groups = inject(SectionGroupService);
  private readonly logger = inject(LoggerService);
  private readonly open = inject(OpenSpecification);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly sections = inject(SpecificationSectionService);
  private readonly translation = inject(TranslationService);

  private readonly id = computed(() => this.open.specification()?.id ?? 0);

  /** What the catalogue has for the building parts of the specification, by groups. */
  readonly offered = liveRead({
    read: () => this.readOffered(this.id()),
    isReady: this.open.isRead,
    tables: ['specification_building_part', 'building_part_section', 'sections', 'section_groups'],
  });
  /** By groups, in the order that the user gave them. */
  readonly chosen = liveRead({
    read: async () =>
      this.groups.groupSections(await this.sections.getSelectedSections({ specificationId: this.id() }), 'weight'),
    isReady: this.open.isRead,
    tables: ['specification_section', 'sections', 'section_groups'],
  });
  private readonly chosenIds = computed(
    () => new Set(this.chosen.value()?.flatMap((group) => group.sections.map((section) => section.section_id))),
  );

  isChosen({ id }: Section): boolean {
    return this.chosenIds().has(id!);
  }

  /** Adds a section. Asks first if it is chosen already, and whether the related one is to be added as well. */
  async choose(section: Section): Promise<void> {
    if (this.isChosen(section) && !(await this.confirm.askFor(`${DIALOGS}.duplicateSection`))) return;
    const related = this.missingRelated(section);
    const isWanted = related && (await this.askForRelated(related));
    if (related && isWanted === undefined) return;
    await this.add(related && isWanted ? [section, related] : [section]);
  }

  /** Removes every copy of the section from the specification. */
  async removeAll({ id }: Section): Promise<void> {
    const copies = this.chosen.value()?.flatMap((group) => group.sections.filter((copy) => copy.section_id === id));
    if (copies?.length) await this.remove(copies, 'deleteSections');
  }

  removeOne(copy: SpecificationSection): Promise<void> {
    return this.remove([copy], 'deleteSection');
  }

  private async readOffered(specification_id: number) {
    const parts = await this.buildingParts.findLocalP({ specification_id, deleted_at: null });
    const ids = parts.map((part) => part.building_part_id!);
    return this.groups.groupSections(await this.catalogue.getUniqueSectionsByBuildingPartIds(ids), 'sort_order');
  }

  private missingRelated({ related_id }: Section): Section | undefined {
    if (!related_id || this.chosenIds().has(related_id)) return undefined;
    return this.offered
      .value()
      ?.flatMap((group) => group.sections)
      .find(({ id }) => id === related_id);
  }

  private async askForRelated({ name, description }: Section): Promise<boolean | undefined> {
    const question = `${DIALOGS}.addRelatedSection`;
    const message = await this.naming(question, name, `\n${plainText(description)}`);
    return this.confirm.askEither(question, { message });
  }

  private async add(sections: Section[]): Promise<void> {
    if (!(await this.open.mayChangeContent())) return;
    const copies = await this.sections.choose(this.open.specification()!, sections);
    for (const { section_id, name } of copies) {
      this.log('User has added a section', {
        action: 'add',
        target: 'section',
        target_id: section_id,
        target_name: name,
      });
    }
    await this.changed(copies);
  }

  private async remove(copies: SpecificationSection[], dialog: string): Promise<void> {
    const question = `${DIALOGS}.${dialog}`;
    const message = await this.naming(question, copies[0].name);
    if (!(await this.confirm.askFor(question, { destructive: true, message }))) return;
    if (!(await this.open.mayChangeContent())) return;
    await this.sections.deleteP(copies);
    for (const { id, uuid, name } of copies) {
      const target = { target: 'specification-section', target_id: id ?? uuid, target_name: name };
      this.log('User has removed a section', { action: 'remove', ...target });
    }
    await this.changed(copies);
  }

  private async naming(question: string, name: string | null, more = ''): Promise<DialogText> {
    return [`${await this.translation.translate(`${question}.message`)}\n`, { bold: name ?? '' }, more];
  }

  private async changed(copies: SpecificationSection[]): Promise<void> {
    const records = copies.map(({ uuid }) => ({ table: 'specification_section', uuid }));
    await Promise.all([this.chosen.reload(), this.savedRecords.send(records, 'at once')]);
  }

  private log(message: string, details: object): void {
    void this.logger.info(message, { section: 'flow', object: 'specification', object_id: this.id(), ...details });
  }
}
