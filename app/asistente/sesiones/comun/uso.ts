// Lo que Claude Code contesta, en texto, cuando se le pregunta cuánto lleva la cuenta.

function renglon(titulo: string) {
  const forma = new RegExp(
    String.raw`${titulo}:\s*(\d+(?:\.\d+)?)\s*%\s*used(?:\s*·\s*resets\b(.*))?`,
    'i',
  );
  return (texto: string) => {
    const [, pct, renueva] = forma.exec(texto) ?? [];
    return pct ? { pct: Number(pct), renueva: renueva?.trim() || null } : null;
  };
}

/** El renglón de la semana, con la zona horaria que traiga. */
export const leerUso = renglon(String.raw`Current week \(all models\)`);
export const leerCinco = renglon('Current session');
