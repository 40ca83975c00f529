/** Where the copy of an account is stored, for as long as its pet is leased to this device. */
export const accountCopyKey = (userId: string | null) => `zelvo_offline_account:${userId}`;
