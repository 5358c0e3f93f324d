// Los títulos de las notas se leen sin rayas: «Corrida — Bancos» es «Corrida: Bancos».

export function tituloSinRaya(titulo: string): string {
  let primera = true;
  return titulo
    .replace(/\s*[—–]\s*/g, () => {
      const junta = primera ? ': ' : ', ';
      primera = false;
      return junta;
    })
    .replace(/^: /, '')
    .replace(/[,:] $/, '');
}

/** La nota con su primer título sin rayas; lo demás queda como se escribió. */
export const conTituloSinRaya = (markdown: string): string =>
  markdown.replace(
    /^([ \t]{0,3}#[ \t]+)(.*)$/m,
    (_, signo: string, titulo: string) => signo + tituloSinRaya(titulo),
  );
