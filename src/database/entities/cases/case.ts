/*
 * Defines the case table and re-times a case when it is inserted. `onInsert` overwrites the
 * creation and update times with the device's current time and moves `synced_at` along, so that
 * the new update time does not pass for a local edit.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { entity, syncableTable } from '../../entity';

export enum CaseSource {
  API = 'f3683ad3-602d-4078-9d0d-f6faab153b8c',
}

export enum CaseBusinessUnit {
  ICO = 'fbdcd557-1af2-457f-93de-0ac1e6a2a025',
}

export enum CaseBusinessArea {
  COATINGS = '7f3d44d8-3b7d-4767-91bb-718ded8a04c5',
}

export enum CaseInternalStatus {
  OPEN = '21a378f9-6bf6-4f90-90da-d6c52b151a3c',
  DISMISSED = '2e076ae0-78bb-4448-aeed-9669e127b19f',
  CLOSED = '5c886251-fafa-4851-9d46-2ca5e903937f',
}

/**
 * OPEN and CLOSED occur here and in `CaseInternalStatus` under different GUIDs, so a value of one
 * enum does not match the other.
 */
export enum CaseCustomerStatus {
  OPEN = '4282dbcd-c856-483e-8299-07942c5c8b38',
  CLOSED = '27dc3796-4c3d-42e0-92b6-ce227b44eb5a',
  CLOSED_WITH_DISAGREEMENT = '159ce2da-b6c2-4c6c-af30-e5a96ba00edf',
  SETTLEMENT_PENDING = 'a6123e88-a6e0-43dd-b34f-aa355ff878b0',
  AWAITING_CUSTOMER_FEEDBACK = 'd6d82922-6d5f-4bc5-87ba-268c9d4ec3a7',
}

export const cases = syncableTable('cases', {
  display_name: text(),
  account_id: integer(),
  summary: text(),
  description: text(),
  internal_status_sid: text(),
  customer_status_sid: text(),
  assigned_user_uuid: text(),
  reporter_uuid: text(),
  owner_uuid: text(),
  source_sid: text(),
  symptom_level_1_sid: text(),
  symptom_level_2_sid: text(),
  symptom_level_3_sid: text(),
  marketing_sales_unit_sid: text(),
  contact_id: integer(),
  address_id: integer(),
  business_unit_sid: text(),
  business_area_sid: text(),
  created_by: text(),
});

/** A customer case. Its back end names values (`_sid`) and users (`_uuid`) by GUID. */
export class Case extends entity(cases) {
  /**
   * `declare` adds a type only. A real field would be initialised after the base constructor and
   * could wipe a value set there.
   */
  declare account_name?: string | null;
  declare address_address?: string | null;
  declare contact_full_name?: string | null;
  declare contact_phone?: string | null;
  declare contact_mobile?: string | null;
  declare internal_status_value?: string | null;
  declare customer_status_value?: string | null;
  declare source_value?: string | null;
  declare symptom_level_1_value?: string | null;
  declare symptom_level_2_value?: string | null;
  declare symptom_level_3_value?: string | null;
  declare assigned_user_fullname?: string | null;
  declare owner_fullname?: string | null;
  declare reporter_fullname?: string | null;

  /** A case carries the time it reached this device, whatever times its back end gave it. */
  override onInsert(): void {
    // Goes first: the times set below have to win over any that the base sets, and the check of
    // `synced_at` has to see what the base leaves there.
    super.onInsert();
    // Read once for both columns, because two readings could differ and make a new case look
    // changed since its creation.
    const now = DateTimeHelper.utcSqlDateTimeString();
    this.created_at = now;
    this.updated_at = now;
    // Stamped later than it was read, a downloaded case would look edited here.
    if (this.synced_at) this.synced_at = DateTimeHelper.latest(this.synced_at, now);
  }
}
