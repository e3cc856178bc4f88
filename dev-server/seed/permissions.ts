/*
 * Composes the permission sets that the seeded people hold. A few base lists are written out, and
 * the other roles are derived from them by spreading, by filtering names out, or both, so a change
 * to a base list reaches each role built on it. The lists are evaluated from top to bottom when
 * the module loads, so a list has to stand below those it uses, or loading fails. Filtering and
 * spreading make new arrays and leave the base as it was.
 */
import type { PermissionName } from '../held-permissions';

/** What an account's page shows; each field has a permission of its own. */
const ACCOUNT_FIELDS: PermissionName[] = [
  'read_accounts_field_activity_radius',
  'read_accounts_field_amount_credit_status',
  'read_accounts_field_approval_status_id',
  'read_accounts_field_axaptaid',
  'read_accounts_field_credit_limit',
  'read_accounts_field_engagement_target',
  'read_accounts_field_fax',
  'read_accounts_field_general_email',
  'read_accounts_field_general_phone',
  'read_accounts_field_industry_id',
  'read_accounts_field_is_wholesaler',
  'read_accounts_field_lymtd_sales',
  'read_accounts_field_lytd_sales',
  'read_accounts_field_mtd_forecasted_sales',
  'read_accounts_field_mtd_sales',
  'read_accounts_field_name',
  'read_accounts_field_paints_share',
  'read_accounts_field_primary_nrv_brand_id',
  'read_accounts_field_route',
  'read_accounts_field_sap_id',
  'read_accounts_field_searchterm',
  'read_accounts_field_specifier_local_segmentation_three_id',
  'read_accounts_field_status_id',
  'read_accounts_field_store_type_id',
  'read_accounts_field_sub_type_id',
  'read_accounts_field_total_sales_last_year',
  'read_accounts_field_total_store_m2',
  'read_accounts_field_type_id',
  'read_accounts_field_vat_number',
  'read_accounts_field_visit_frequency_id',
  'read_accounts_field_website',
  'read_accounts_field_ytd_forecasted_sales',
  'read_accounts_field_ytd_sales',
  'read_account_field_is_dormant_quorvane_app',
  'read_account_field_is_focus_customer_quorvane_app',
];

/** The entries of the menu for stores. */
const STORE_MENU: PermissionName[] = [
  'store_account_management_pellix_sfa_app',
  'visit_plan_template_management_pellix_sfa_app',
  'todo_list_pellix_sfa_app',
  'retail_standard_pellix_sfa_app',
];

/**
 * Base of the sets for Quorvane: the deco, contacts, versatile, manager and tour sets start from
 * it, directly or through another. A name added here therefore reaches them all, and deco as well
 * unless it is also put in NOT_DECO.
 */
export const COATINGS_REP: PermissionName[] = [
  'login_quorvane_app',
  ...ACCOUNT_FIELDS,
  'account_management_quorvane_app',
  'account_opportunities_management_quorvane_app',
  'activities_quorvane_app',
  'contact_management_quorvane_app',
  'ordering_quorvane_app',
  'ordering_pellix_quorvane_app',
  'PROJECT_MANAGEMENT_QUORVANE_APP',
  'create_assortment_plans_quorvane_app',
  'delete_assortment_plans_quorvane_app',
  'update_assortment_plans',
  'read_active_campaigns_and_activities_dashboard_widgets',
  'read_assortment_plans',
  'read_cases',
  'read_contacts',
  'read_direct_orders',
  'read_tasks',
  'show_account_sales_details_on_account_details_page_quorvane_app',
  'show_account_status_on_account_detail_page_quorvane_app',
  'show_assortment_plans_details_on_account_detail_page_quorvane_app',
  'show_cases_on_account_detail_page_quorvane_app',
  'show_contacts_details_on_account_detail_page_quorvane_app',
  'show_outlet_details_on_account_detail_page_quorvane_app',
  'show_sales_forecast_on_opportunity_detail_page_quorvane_app',
  'show_tasks_on_account_detail_page_quorvane_app',
];

/** These records come only to coatings, as contacts do; but those that he notes himself leave. */
const NOT_DECO: PermissionName[] = ['account_opportunities_management_quorvane_app', 'PROJECT_MANAGEMENT_QUORVANE_APP'];

/**
 * Everything of the coatings representative except the two names above: of the 25 permissions
 * listed there beside the account fields, 23 remain. The filter compares whole names, so an
 * excluded name that is absent from the base list simply removes nothing.
 */
export const DECO_REP: PermissionName[] = COATINGS_REP.filter((name) => !NOT_DECO.includes(name));

/** Contacts, addresses and products of coatings travel only for who holds these as well. */
const WITH_CONTACTS: PermissionName[] = ['visit_planning_management_quorvane_app', 'visit_plan_approval_quorvane_app'];

/**
 * Differs from COATINGS_REP by exactly the two visit planning names, so comparing a person of each
 * set shows what those two bring along.
 */
export const CONTACTS_REP: PermissionName[] = [...COATINGS_REP, ...WITH_CONTACTS];

/**
 * Planning and approval of visits in Quorvane. It includes WITH_CONTACTS, so whoever gets this set
 * also meets the condition for the contacts, addresses and products of coatings.
 */
const STORE_PLANNING: PermissionName[] = [
  'visit_planning_quorvane_app',
  ...WITH_CONTACTS,
  'show_force_checkin_button_on_visit_detail_page_quorvane_app',
];

/**
 * Base of the sets for Pellix SFA: planner, telesales and manager are derived from it. It has the
 * login of that app and not the one of Quorvane. Names removed by the derived sets have to be
 * spelled there just as here; after a rename in this list alone, the old exclusion would no longer
 * match and the permission would come back.
 */
export const SFA_REP: PermissionName[] = [
  'login_pellix_sfa_app',
  ...ACCOUNT_FIELDS,
  'read_accounts_field_ocf_account_type_3_id',
  'account_management_pellix_sfa_app',
  'account_show_external_id_pellix_sfa_app',
  'account_show_sales_plan_pellix_sfa_app',
  'account_show_sap_id_pellix_sfa_app',
  'agenda_pellix_sfa_app',
  'allow_capture_of_accounts_geolocation_address_pellix_sfa_app',
  'allow_visit_checkin_without_location_pellix_sfa_app',
  'create_adhoc_visit_with_full_details_pellix_sfa_app',
  'order_add_product_show_color_filter_pellix_sfa_app',
  'order_detail_header_account_main_contact_name_pellix_sfa_app',
  'order_detail_header_account_name_pellix_sfa_app',
  'order_detail_header_account_owner_name_pellix_sfa_app',
  'order_detail_header_account_sap_id_pellix_sfa_app',
  'order_detail_header_account_sap_status_pellix_sfa_app',
  'order_detail_header_credit_limit_pellix_sfa_app',
  'order_detail_header_credit_status_pellix_sfa_app',
  'order_detail_header_requested_delivery_date_pellix_sfa_app',
  'order_detail_header_ship_to_pellix_sfa_app',
  'order_detail_product_show_discount_pellix_sfa_app',
  'order_detail_product_show_ean_pellix_sfa_app',
  'order_discount_pellix_sfa_app',
  'order_use_pricing_rules_pellix_sfa_app',
  'ordering_dashboard_pellix_sfa_app',
  'ordering_dashboard_product_segment_value_pellix_sfa_app',
  'ordering_pellix_sfa_app',
  'read_contacts',
  'read_direct_orders',
  'read_tasks',
  'show_distributor_on_order_detail_header_pellix_sfa_app',
  'show_local_segmentation_three_options_on_accounts_advanced_filters_pellix_sfa_app',
  'show_order_handler_pellix_sfa_app',
  'show_product_available_quantity_in_ordering_pages_pellix_sfa_app',
  'show_sales_promo_selector_pellix_sfa_app',
  'update_addresses_field_cn_lat',
  'update_addresses_field_cn_lon',
  'use_ship_to_accounts_pellix_sfa_app',
  'visit_execution_availability_check_pellix_sfa_app',
  'visit_execution_order_taking_pellix_sfa_app',
  'visit_plan_approval_on_submit_pellix_sfa_app',
  'visit_planning_management_pellix_sfa_app',
];

/**
 * Coatings work, the menu for stores and visit planning together. The three parts share no name,
 * so plain spreading gives no duplicates; a name added to two of them would appear twice here and
 * in MANAGER, while TOUR removes repeats through a Set.
 */
export const VERSATILE_REP: PermissionName[] = [...COATINGS_REP, ...STORE_MENU, ...STORE_PLANNING];

/**
 * Logs in to Quorvane, since that login comes with the coatings set and no other is added. The
 * approval for Quorvane is already there through STORE_PLANNING; the names added here are the
 * Pellix SFA counterparts.
 */
export const MANAGER: PermissionName[] = [
  ...VERSATILE_REP,
  'visit_planning_management_pellix_sfa_app',
  // Whoever holds it reads the accounts of every owner, not only his own.
  'visit_plan_approval_pellix_sfa_app',
];

/**
 * Plans visits but cannot approve them: the approval is left out here and given to STORES_MANAGER
 * instead. As the names of WITH_CONTACTS are needed together, holding only the planning one does
 * not bring the contacts of coatings.
 */
export const STORES_REP: PermissionName[] = [
  'login_quorvane_app',
  ...ACCOUNT_FIELDS,
  ...STORE_MENU,
  'visit_planning_quorvane_app',
  'visit_planning_management_quorvane_app',
  'show_force_checkin_button_on_visit_detail_page_quorvane_app',
  'update_addresses_field_cn_lat',
  'update_addresses_field_cn_lon',
];

/**
 * The other half of the stores pair: approves visit plans, but has neither the planning
 * permissions nor the forced check-in of the representative.
 */
export const STORES_MANAGER: PermissionName[] = [
  'login_quorvane_app',
  ...ACCOUNT_FIELDS,
  ...STORE_MENU,
  'visit_plan_approval_quorvane_app',
];

/**
 * Overlaps with COATINGS_REP in the login, the account fields, account management and project
 * management. That is why TOUR, which joins this list with VERSATILE_REP, passes both through a
 * Set: without it those names would be listed twice.
 */
export const SPECIFIER: PermissionName[] = [
  'login_quorvane_app',
  ...ACCOUNT_FIELDS,
  'account_management_quorvane_app',
  'PROJECT_MANAGEMENT_QUORVANE_APP',
  'specification_management_quorvane_app',
  'request_specification_approval_quorvane_app',
  'painting_systems_management_quorvane_app',
  'use_painting_system_filter_quorvane_app',
  'section_management_quorvane_app',
  'section_grouping_quorvane_app',
  'fill_report_chapters_at_specification_reports_page_quorvane_app',
  'read_building_parts_tab_quorvane_app',
  'read_maintenance_scheme_tab_quorvane_app',
  'read_nen_items_tab_quorvane_app',
  'read_reports_tab_quorvane_app',
  'read_sections_tab_quorvane_app',
  'read_surface_tab_quorvane_app',
  'read_warranty_tab_quorvane_app',
  'read_specifications_field_fillmora_pro_value',
  'update_specifications_field_fillmora_pro_value',
  'show_report_warnings_modal_to_handle_repgen_warnings_quorvane_app',
  'show_specification_address_on_specification_header_quorvane_app',
  'show_specification_owner_full_name_field_on_specification_header_quorvane_app',
  'show_specification_project_name_on_specification_header_quorvane_app',
];

/** There the office approves nothing, and specifications are kept simpler. */
const NOT_BRITISH: PermissionName[] = [
  'request_specification_approval_quorvane_app',
  'fill_report_chapters_at_specification_reports_page_quorvane_app',
  'use_painting_system_filter_quorvane_app',
  'painting_systems_management_quorvane_app',
];

/**
 * Four names leave and one comes in: the 23 that SPECIFIER lists beside the account fields become
 * 20. Later additions to SPECIFIER apply here too, unless they are named in NOT_BRITISH.
 */
export const BRITISH_SPECIFIER: PermissionName[] = [
  ...SPECIFIER.filter((name) => !NOT_BRITISH.includes(name)),
  'show_specification_types_without_nen_warranty_maintenancescheme_at_specification_page_quorvane_app',
];

/** Some see what a product costs, but grant no discounts. */
const GRANTS_DISCOUNTS: PermissionName[] = [
  'order_detail_product_show_discount_pellix_sfa_app',
  'order_discount_pellix_sfa_app',
];

/** What the edition Quorvane has for representatives, all in one. */
export const TOUR: PermissionName[] = [...new Set([...VERSATILE_REP, ...SPECIFIER])];

/**
 * Loses the two discount permissions and gains six, among them those for workday information, for
 * which sales.ts creates workdays for the planner. Pricing rules still apply, because
 * order_use_pricing_rules_pellix_sfa_app stays from the base.
 */
export const SFA_PLANNER: PermissionName[] = [
  ...SFA_REP.filter((name) => !GRANTS_DISCOUNTS.includes(name)),
  'order_product_use_store_type_relationship_pellix_sfa_app',
  'verify_order_pricing_rules_pellix_sfa_app',
  'mandatory_workday_information_pellix_sfa_app',
  'read_workday_information',
  'order_integration_sap',
  'order_integration_sap_direct_orders',
];

/** They plan calls rather than visits, nobody approves what they plan, and who does go there shows where he is. */
const NOT_TELESALES: PermissionName[] = [
  'allow_visit_checkin_without_location_pellix_sfa_app',
  'create_adhoc_visit_with_full_details_pellix_sfa_app',
  'visit_plan_approval_on_submit_pellix_sfa_app',
];

/**
 * Three names about visits go and two about orders come. Planning itself stays, as
 * visit_planning_management_pellix_sfa_app is not among the excluded names.
 */
export const SFA_TELESALES: PermissionName[] = [
  ...SFA_REP.filter((name) => !NOT_TELESALES.includes(name)),
  'create_tele_sales_order_pellix_sfa_app',
  'order_integration_email_direct_orders',
];

/**
 * All that the representative may do, plus approval of visit plans. The base also holds the
 * similar name ending in on_submit, which is a separate permission.
 */
export const SFA_MANAGER: PermissionName[] = [...SFA_REP, 'visit_plan_approval_pellix_sfa_app'];
