/** The addresses and keys of a deployment, which `KAVRO_DEPLOYMENT` names when the pages are built. */
export interface Deployment {
  /**
   * Stands for the whole server unless a deployment names other parts: secondaryApiUrl,
   * backOfficeUrl, campusApiBase and displaySamplesUrl take their defaults from it, and without it
   * port 4041 of localhost is used. The value ends without a slash. Paths are joined to it as
   * plain text, so a final slash would turn /auth/me into //auth/me.
   */
  apiUrl: string;
  /**
   * Falls back to the main server. In the addresses below it reaches only secondaryApiUrl and
   * socketEndpoints.secondary; the paths for orders, menus and the rest stay on apiUrl, so naming
   * another server here moves none of them.
   */
  secondaryApiUrl: string;
  /**
   * Falls back to the main server and serves one address below, confirm_notice_url. The path
   * /mvoss/confirm brings its own leading slash, so this value ends without one.
   */
  backOfficeUrl: string;
  /**
   * Unlike the server addresses, this one must end with a slash, because kampo_verify/ and
   * kampo_pay/ are appended directly. The default gives /campus/api/kampo_verify/ on the main
   * server; a value ending in /campus/api would give /campus/apikampo_verify/. A deployment that
   * names it replaces the whole base, including the /campus/api/ part, and not just the host.
   */
  campusApiBase: string;
  /**
   * Handed on unchanged as kampo_api_key. It is not derived from campusApiBase, so a deployment
   * that names another base has to name the key that belongs to it as well; otherwise the default
   * below stays in force.
   */
  campusApiKey: string;
  /** Where people find these pages in a browser. */
  publicWebUrl: string;
  /**
   * Falls back to the same address as publicWebUrl, which is the page's own origin when that is
   * not named either. It is not among the values copied into environment, so code that needs it
   * reads it from deployment.
   */
  publicWebTestUrl: string;
  /**
   * Not computed from publicWebTestUrl: a deployment that names a test address of its own and
   * leaves this out keeps the default host, so the two have to be changed together.
   */
  publicWebTestHost: string;
  /**
   * A complete address and not a path below publicWebUrl. Without a value it is publicWebUrl
   * followed by /kvkk, so publicWebUrl must not end with a slash either, and a deployment that
   * moves its public pages moves the notice with them unless it names another place here.
   */
  privacyNoticeUrl: string;
  /** Where the pictures of products lie, and where older menus still look for them. */
  productImagesUrl: string;
  /**
   * Has a default of its own and does not follow productImagesUrl. A deployment that names only
   * the newer place leaves this one at its default, so a move of the pictures concerns both
   * values.
   */
  oldProductImagesUrl: string;
  /** Pictures that the vendor offers for the customer display. */
  displaySamplesUrl: string;
  /** How the app stores know the phone app; an Android build of another name gets no store updates. */
  storeAndroidPackageId: string;
  /**
   * Independent of storeAndroidPackageId: each has its own default, and naming one leaves the
   * other as it was. It is text even if an id consists of digits, since the type admits no number
   * here.
   */
  storeIosAppId: string;
}

/**
 * Declares a type and produces no JavaScript, so the build has to put a value in place of the
 * name, or a global of that name has to exist before this module loads. Otherwise the first read
 * below throws a ReferenceError, which ?? does not prevent: it covers a missing key, not a missing
 * variable. Partial lets a deployment leave out whatever the defaults cover. A test that imports
 * this module, directly or through another, needs the value too.
 */
declare const KAVRO_DEPLOYMENT: Partial<Deployment>;
/**
 * Has to be defined in the same way, but there is no fallback for it: a local build must set it as
 * well, or loading stops with a ReferenceError where addresses is built. It is kept apart from the
 * deployment, so builds with either value can name the same servers.
 */
declare const KAVRO_PRODUCTION: boolean;

// One server may play every role; a deployment names apart what stands apart.
const server = KAVRO_DEPLOYMENT.apiUrl ?? 'http://localhost:4041';
// The desktop application has its pages from no web server, so its deployment always names one.
const web = KAVRO_DEPLOYMENT.publicWebUrl ?? location.origin;

/**
 * The order matters: defaults come first and the deployment is spread last, so whatever it names
 * wins. The defaults are computed from server and web before that, so only apiUrl and publicWebUrl
 * carry others along. With apiUrl named as S and backOfficeUrl as B, campusApiBase is still
 * S/campus/api/, and B changes nothing but backOfficeUrl. A key that is present but undefined
 * overwrites its default too, even where ?? had found one, so a deployment must leave out what it
 * does not know. Readonly holds at compile time only; the object is not frozen.
 */
export const deployment: Readonly<Deployment> = {
  apiUrl: server,
  secondaryApiUrl: server,
  backOfficeUrl: server,
  campusApiBase: `${server}/campus/api/`,
  campusApiKey: '',
  publicWebUrl: web,
  publicWebTestUrl: web,
  publicWebTestHost: '',
  privacyNoticeUrl: `${web}/kvkk`,
  productImagesUrl: '',
  oldProductImagesUrl: '',
  displaySamplesUrl: `${server}/kavro/customer-display-samples/manifest.json`,
  storeAndroidPackageId: '',
  storeIosAppId: '',
  ...KAVRO_DEPLOYMENT,
};

/**
 * Read from the merged deployment and not from server or KAVRO_DEPLOYMENT, so that both defaults
 * and overrides count. The values are copied once, when the module loads, and the texts below are
 * built from the copies; a later change to deployment would not reach them. Only these five fields
 * go on into environment. The others, such as the picture and store values, are found in
 * deployment alone.
 */
const { apiUrl, secondaryApiUrl, backOfficeUrl, campusApiBase, campusApiKey } = deployment;

/**
 * Has no declared type, so that typeof addresses can give environment the exact keys: a new entry
 * becomes visible there by itself, and a misspelled name fails to compile. Names do not mirror
 * paths: desk_payments_url leads to /table/payments, apply_discount_url to /order/iskonto_yap, and
 * the path says cancel_options for deliveryhero but cancel-options for trendyol. Two names may
 * share one path, as get_reports_receipts_url and update_receipt_pays_url do with
 * /reports/receipts, so changing a path means looking for its twin.
 */
const addresses = {
  production: KAVRO_PRODUCTION,
  escPosCodePage: 28,
  secondarySocketEnabled: true,

  apiUrl,
  baseURL: apiUrl,
  secondaryApiUrl,
  socketEndpoints: { primary: apiUrl, secondary: secondaryApiUrl },
  confirm_notice_url: `${backOfficeUrl}/mvoss/confirm`,
  kampo_api_base: campusApiBase,
  kampo_verify_url: `${campusApiBase}kampo_verify/`,
  kampo_pay_url: `${campusApiBase}kampo_pay/`,
  kampo_api_key: campusApiKey,

  // Owner account and sign-in
  me_url: `${apiUrl}/auth/me`,
  user_url: `${apiUrl}/auth/user`,
  register_url: `${apiUrl}/auth/register`,
  verify_email_url: `${apiUrl}/auth/verify-email`,
  resend_code_url: `${apiUrl}/auth/resend-code`,
  forgot_password_url: `${apiUrl}/auth/forgot-password`,
  reset_password_url: `${apiUrl}/auth/reset-password`,
  marketing_consent_url: `${apiUrl}/auth/marketing_consent`,
  refresh_token_url: `${apiUrl}/auth/refresh`,
  logout_url: `${apiUrl}/auth/logout`,
  update_url: `${apiUrl}/auth/update`,
  login_url: `${apiUrl}/auth/login`,
  renew_password_url: `${apiUrl}/auth/renew_password`,
  request_account_deletion_url: `${apiUrl}/auth/request_delete`,

  // Business record, staff and settings
  create_rest_url: `${apiUrl}/rest/create`,
  menu_excel_url: `${apiUrl}/rest/menu_excel`,
  save_personnel_url: `${apiUrl}/rest/save_personnel`,
  remove_personnel_url: `${apiUrl}/rest/remove_personnel`,
  save_manager_url: `${apiUrl}/rest/save_manager`,
  save_phone_rest_url: `${apiUrl}/rest/save_phone`,
  update_rest_settings: `${apiUrl}/rest/update_settings`,
  upload_customer_screen_file_url: `${apiUrl}/rest/upload_customer_screen_file`,
  upload_rest_logo_url: `${apiUrl}/rest/upload_logo`,
  save_rest_info_url: `${apiUrl}/rest/save_info`,
  delete_reasons_url: `${apiUrl}/rest/delete_reasons`,
  ikram_bahaneler_url: `${apiUrl}/rest/ikram_bahaneler`,
  iskonto_bahaneler_url: `${apiUrl}/rest/iskonto_bahaneler`,
  quick_notes_url: `${apiUrl}/rest/quick_notes`,
  end_day_url: `${apiUrl}/rest/end_day`,
  kasa_durumu_url: `${apiUrl}/rest/kasa_durumu`,
  kasa_devri_url: `${apiUrl}/rest/kasa_devri`,

  // Linked screens, and what was done at the desks
  public_url: `${apiUrl}/public`,
  order_screen_devices_url: `${apiUrl}/rest/order_screen_devices`,
  customer_display_devices_url: `${apiUrl}/rest/customer_display_devices`,
  customer_display_state_url: `${apiUrl}/rest/customer_display_state`,
  events_url: `${apiUrl}/events`,

  // Menus, orders, saloons, desks and floor plans
  get_menu_url: `${apiUrl}/menu/get`,
  menu_version_url: `${apiUrl}/menu/version`,
  create_order_url: `${apiUrl}/order/create`,
  order_items_url: `${apiUrl}/order/items`,
  order_desks_url: `${apiUrl}/order/desks`,
  menu_items_url: `${apiUrl}/order/menu-items`,
  delete_approvals_url: `${apiUrl}/order/delete-approvals`,
  exemptions_url: `${apiUrl}/order/tevkifat_diplomatik`,
  prep_orders_url: `${apiUrl}/order/prep_orders`,
  apply_discount_url: `${apiUrl}/order/iskonto_yap`,
  split_products_url: `${apiUrl}/order/split_products`,
  merge_products_url: `${apiUrl}/order/merge_products`,
  get_saloons_url: `${apiUrl}/saloon/get_saloons`,
  get_saloon_url: `${apiUrl}/saloon/get`,
  save_saloon_url: `${apiUrl}/saloon/save`,
  remove_saloon_url: `${apiUrl}/saloon/remove`,
  pay_desk_all_url: `${apiUrl}/table/pay_all`,
  pay_cari_url: `${apiUrl}/table/pay_cari`,
  clear_table_url: `${apiUrl}/table/clear`,
  pay_partial_url: `${apiUrl}/table/pay_partial`,
  pos_paying_url: `${apiUrl}/table/pos_paying`,
  desk_payments_url: `${apiUrl}/table/payments`,
  get_desk_url: `${apiUrl}/table/get`,
  move_desk_url: `${apiUrl}/table/move`,
  save_table_url: `${apiUrl}/table/save`,
  remove_table_url: `${apiUrl}/table/remove`,
  floor_plan_get_url: `${apiUrl}/floor_plan/get`,
  floor_plan_summary_url: `${apiUrl}/floor_plan/summary`,
  floor_plan_save_url: `${apiUrl}/floor_plan/save`,
  floor_plan_remove_url: `${apiUrl}/floor_plan/remove`,

  // Customers, loyalty, payment methods and reports
  get_customers_url: `${apiUrl}/customer/get_customers`,
  get_single_customer_url: `${apiUrl}/customer/get`,
  get_customer_stats_url: `${apiUrl}/customer/stats`,
  get_customer_gelirs_url: `${apiUrl}/customer/gelirs`,
  pay_gelir_url: `${apiUrl}/customer/pay_gelir`,
  new_customer_url: `${apiUrl}/customer/new`,
  update_customer_url: `${apiUrl}/customer/update`,
  delete_customer_url: `${apiUrl}/customer/delete`,
  loyalty_url: `${apiUrl}/loyalty`,
  update_payment_method: `${apiUrl}/payment/update_method`,
  get_reports_summary_url: `${apiUrl}/reports/summary`,
  get_reports_product_sales_url: `${apiUrl}/reports/product_sales`,
  get_reports_receipts_url: `${apiUrl}/reports/receipts`,
  update_receipt_pays_url: `${apiUrl}/reports/receipts`,
  reports_giders_url: `${apiUrl}/reports/giders`,
  reports_daily_report_url: `${apiUrl}/reports/daily_report`,
  gunsonu_mark_printed_url: `${apiUrl}/reports/gunsonu_mark_printed`,
  gunsonu_release_printed_url: `${apiUrl}/reports/gunsonu_release_printed`,

  // Payment terminals and e-bills
  get_tsm_payment_url: `${apiUrl}/tsm_payment/get`,
  pavo_auth_status_url: `${apiUrl}/pavo/auth_status`,
  pavo_pairing_request_url: `${apiUrl}/pavo/pairing_request`,
  pavo_check_pairing_url: `${apiUrl}/pavo/check_pairing`,
  pavo_pairing_status_url: `${apiUrl}/pavo/pairing_status`,
  pavo_payment_link_request_url: `${apiUrl}/pavo/payment_link_request`,
  pavo_cancel_link_request_url: `${apiUrl}/pavo/cancel_link_request`,
  pavo_link_status_url: `${apiUrl}/pavo/link_status`,
  pavo_retry_link_close_url: `${apiUrl}/pavo/retry_link_close`,
  pavo_capabilities_url: `${apiUrl}/pavo/capabilities`,
  pavo_send_order_url: `${apiUrl}/pavo/send_order`,
  pavo_gmp_confirm_url: `${apiUrl}/pavo/gmp_confirm`,
  pavo_gmp_save_receipt_url: `${apiUrl}/pavo/gmp_save_receipt`,
  pavo_gmp_build_sale_data_url: `${apiUrl}/pavo/gmp_build_sale_data`,
  pavo_mark_sale_canceled_url: `${apiUrl}/pavo/mark_sale_canceled`,
  pavo_gmp_build_current_sale_data_url: `${apiUrl}/pavo/gmp_build_current_sale_data`,
  pavo_gmp_confirm_cari_url: `${apiUrl}/pavo/gmp_confirm_cari`,
  pavo_current_sale_link_request_url: `${apiUrl}/pavo/current_sale_link_request`,
  ingenico_url: `${apiUrl}/ingenico`,
  ticari_one_create_e_adisyon_url: `${apiUrl}/ticari_one/create_e_adisyon`,

  // Online orders shared by all platforms
  online_action_claim_url: `${apiUrl}/online-orders/action/claim`,
  online_action_release_url: `${apiUrl}/online-orders/action/release`,
  online_desk_cancel_url: `${apiUrl}/online-orders/desk-cancel`,
  online_orders_read_url: `${apiUrl}/online-orders/read`,
  online_notifications_url: `${apiUrl}/online-orders/notifications`,

  // Delivery Hero (Yemeksepeti)
  deliveryhero_api_url: `${apiUrl}/deliveryhero`,
  deliveryhero_get_orders_url: `${apiUrl}/deliveryhero/orders`,
  deliveryhero_get_order_detail_url: `${apiUrl}/deliveryhero/order/detail`,
  deliveryhero_accept_order_url: `${apiUrl}/deliveryhero/order/accept`,
  deliveryhero_order_prepared_url: `${apiUrl}/deliveryhero/order/prepared`,
  deliveryhero_order_pick_up_url: `${apiUrl}/deliveryhero/order/picked_up`,
  deliveryhero_order_delivered_url: `${apiUrl}/deliveryhero/order/delivered`,
  deliveryhero_order_rejected_url: `${apiUrl}/deliveryhero/order/reject`,
  deliveryhero_open_desk_url: `${apiUrl}/deliveryhero/order/open_desk`,
  deliveryhero_cancel_options_url: `${apiUrl}/deliveryhero/cancel_options`,
  deliveryhero_get_rests_url: `${apiUrl}/deliveryhero/rests`,
  deliveryhero_get_rest_status_url: `${apiUrl}/deliveryhero/rest/status`,
  deliveryhero_set_rest_status_url: `${apiUrl}/deliveryhero/rest/status/set`,
  deliveryhero_sync_menu_url: `${apiUrl}/deliveryhero/menu/sync`,
  deliveryhero_sync_menu_status_url: `${apiUrl}/deliveryhero/menu/sync/status`,
  deliveryhero_notifications_url: `${apiUrl}/deliveryhero/notifications`,
  deliveryhero_upsert_notification_url: `${apiUrl}/deliveryhero/notifications/upsert`,
  deliveryhero_mark_notification_done_url: `${apiUrl}/deliveryhero/notifications/mark_done`,
  deliveryhero_rests_sync_url: `${apiUrl}/deliveryhero/rests/sync`,
  deliveryhero_print_claim_url: `${apiUrl}/deliveryhero/print/claim`,
  deliveryhero_print_release_url: `${apiUrl}/deliveryhero/print/release`,

  // Trendyol Go
  trendyol_api_url: `${apiUrl}/trendyol`,
  trendyol_get_orders_url: `${apiUrl}/trendyol/orders`,
  trendyol_poll_orders_url: `${apiUrl}/trendyol/orders/poll`,
  trendyol_accept_order_url: `${apiUrl}/trendyol/order/accept`,
  trendyol_order_prepare_url: `${apiUrl}/trendyol/order/prepare`,
  trendyol_order_shipped_url: `${apiUrl}/trendyol/order/shipped`,
  trendyol_order_delivered_url: `${apiUrl}/trendyol/order/delivered`,
  trendyol_order_rejected_url: `${apiUrl}/trendyol/order/reject`,
  trendyol_cancel_options_url: `${apiUrl}/trendyol/cancel-options`,
  trendyol_get_rests_url: `${apiUrl}/trendyol/rests`,
  trendyol_set_rest_status_url: `${apiUrl}/trendyol/rest/status`,
  trendyol_set_rest_working_hours_url: `${apiUrl}/trendyol/rest/working-hours`,
  trendyol_set_rest_delivery_time_url: `${apiUrl}/trendyol/rest/delivery-time`,
  trendyol_sync_menu_url: `${apiUrl}/trendyol/menu/sync`,
  trendyol_sync_menu_status_url: `${apiUrl}/trendyol/menu/sync/status`,
  trendyol_upsert_notification_url: `${apiUrl}/trendyol/notifications/upsert`,
  trendyol_open_desk_url: `${apiUrl}/trendyol/order/open_desk`,
  trendyol_print_claim_url: `${apiUrl}/trendyol/print/claim`,
  trendyol_print_release_url: `${apiUrl}/trendyol/print/release`,
  trendyol_webhook_status_url: `${apiUrl}/trendyol/webhook/status`,
  trendyol_webhook_register_url: `${apiUrl}/trendyol/webhook/register`,
  trendyol_webhook_unregister_url: `${apiUrl}/trendyol/webhook/unregister`,

  // Migros Yemek
  migrosyemek_api_url: `${apiUrl}/migrosyemek`,
  migrosyemek_get_orders_url: `${apiUrl}/migrosyemek/orders`,
  migrosyemek_poll_orders_url: `${apiUrl}/migrosyemek/orders/poll`,
  migrosyemek_accept_order_url: `${apiUrl}/migrosyemek/order/accept`,
  migrosyemek_order_prepare_url: `${apiUrl}/migrosyemek/order/prepare`,
  migrosyemek_order_shipped_url: `${apiUrl}/migrosyemek/order/shipped`,
  migrosyemek_order_delivered_url: `${apiUrl}/migrosyemek/order/delivered`,
  migrosyemek_order_rejected_url: `${apiUrl}/migrosyemek/order/reject`,
  migrosyemek_cancel_options_url: `${apiUrl}/migrosyemek/cancel-options`,
  migrosyemek_get_rests_url: `${apiUrl}/migrosyemek/rests`,
  migrosyemek_set_rest_status_url: `${apiUrl}/migrosyemek/rest/status`,
  migrosyemek_sync_menu_url: `${apiUrl}/migrosyemek/menu/sync`,
  migrosyemek_sync_menu_status_url: `${apiUrl}/migrosyemek/menu/sync/status`,
  migrosyemek_upsert_notification_url: `${apiUrl}/migrosyemek/notifications/upsert`,
  migrosyemek_open_desk_url: `${apiUrl}/migrosyemek/order/open_desk`,

  // Fuudy
  fuudy_api_url: `${apiUrl}/fuudy`,
  fuudy_get_orders_url: `${apiUrl}/fuudy/orders`,
  fuudy_poll_orders_url: `${apiUrl}/fuudy/orders/poll`,
  fuudy_accept_order_url: `${apiUrl}/fuudy/order/accept`,
  fuudy_order_ontheway_url: `${apiUrl}/fuudy/order/ontheway`,
  fuudy_order_complete_url: `${apiUrl}/fuudy/order/complete`,
  fuudy_order_rejected_url: `${apiUrl}/fuudy/order/reject`,
  fuudy_cancel_options_url: `${apiUrl}/fuudy/cancel-options`,
  fuudy_get_rests_url: `${apiUrl}/fuudy/rests`,
  fuudy_get_rest_status_url: `${apiUrl}/fuudy/rest/status`,
  fuudy_set_rest_status_url: `${apiUrl}/fuudy/rest/status`,
  fuudy_sync_menu_url: `${apiUrl}/fuudy/menu/sync`,
  fuudy_sync_menu_status_url: `${apiUrl}/fuudy/menu/sync/status`,
  fuudy_upsert_notification_url: `${apiUrl}/fuudy/notifications/upsert`,
  fuudy_open_desk_url: `${apiUrl}/fuudy/order/open_desk`,

  // Reztoran
  reztoran_login_url: `${apiUrl}/reztoran/login`,
  reztoran_auth_status_url: `${apiUrl}/reztoran/auth_status`,
  reztoran_logout_url: `${apiUrl}/reztoran/logout`,
  reztoran_menu_url: `${apiUrl}/reztoran/menu`,
  reztoran_orders_url: `${apiUrl}/reztoran/orders`,
  reztoran_set_order_status_url: `${apiUrl}/reztoran/set_order_status`,
  reztoran_set_loyalty_url: `${apiUrl}/reztoran/set_loyalty`,
  reztoran_apply_desk_loyalty_url: `${apiUrl}/reztoran/apply_desk_loyalty`,
  reztoran_poll_orders_url: `${apiUrl}/reztoran/orders/poll`,
  reztoran_accept_order_url: `${apiUrl}/reztoran/order/accept`,
  reztoran_prepare_order_url: `${apiUrl}/reztoran/order/prepare`,
  reztoran_handover_order_url: `${apiUrl}/reztoran/order/handover`,
  reztoran_deliver_order_url: `${apiUrl}/reztoran/order/deliver`,
  reztoran_reject_order_url: `${apiUrl}/reztoran/order/reject`,
  reztoran_open_desk_url: `${apiUrl}/reztoran/order/open_desk`,
  reztoran_print_claim_url: `${apiUrl}/reztoran/print/claim`,
  reztoran_print_release_url: `${apiUrl}/reztoran/print/release`,
  reztoran_desk_loyalty_url: `${apiUrl}/reztoran/desk_loyalty`,
  reztoran_poll_commands_url: `${apiUrl}/reztoran/commands/poll`,

  // Guest QR app and QR menu printing
  tablino_notifications_url: `${apiUrl}/tablino/notifications`,
  tablino_mark_notification_done_url: `${apiUrl}/tablino/notifications/mark_done`,
  tablino_pay_desk_url: `${apiUrl}/tablino/pay_desk`,
  tablino_print_adisyon_url: `${apiUrl}/tablino/print_adisyon`,
  tablino_qr_requests_url: `${apiUrl}/tablino/qr_requests`,
  tablino_qr_requests_read_url: `${apiUrl}/tablino/qr_requests/read`,
  qr_menu_mark_printed_url: `${apiUrl}/qr_menu/mark_printed`,
  qr_menu_release_printed_url: `${apiUrl}/qr_menu/release_printed`,
  qr_menu_pending_prints_url: `${apiUrl}/qr_menu/pending_prints`,
  qr_menu_bill_printed_url: `${apiUrl}/qr_menu/bill_printed`,

  // Qapera product sync
  qapera_sync_product_url: `${apiUrl}/qapera/sync_product`,
  qapera_sync_products_bulk_url: `${apiUrl}/qapera/sync_products_bulk`,
  qapera_sync_products_bulk_status_url: `${apiUrl}/qapera/sync_products_bulk_status`,
  qapera_send_sale_url: `${apiUrl}/qapera/send_sale`,
  qapera_login_url: `${apiUrl}/qapera/login`,
  qapera_auth_status_url: `${apiUrl}/qapera/auth_status`,
};

/** Every server address that the pages call, by name. */
export const environment: Readonly<typeof addresses> = addresses;
