// Un número como se lee en México, en cualquier compu: «1,250», «1.75».

const enMexico = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 });
export const conComas = (n: number): string => enMexico.format(n);
