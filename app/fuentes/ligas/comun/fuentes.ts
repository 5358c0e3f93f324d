// Las ligas a las fuentes de un papel: sólo llevan al OneDrive de un despacho, que vive en SharePoint.
const DE_ONEDRIVE = /^https:\/\/[a-z0-9][\w.-]*\.sharepoint\.(?:com|us|cn|de)\/[^\s\\]*$/i;

export const esDeOneDrive = (url: unknown): url is string =>
  typeof url === 'string' && DE_ONEDRIVE.test(url);
