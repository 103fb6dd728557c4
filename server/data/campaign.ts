/** Where entries and adverts lead to the campaign: apps tell web addresses by the "https" in them. */
export const campaignLink = (request: Request) => new URL('/act/camp?from=https', request.url).href
