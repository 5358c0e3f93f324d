// La hora de la nube, que no cambia aunque le cambien el reloj a la compu.

/** La nube la dice en segundos enteros. */
const FINO = 1500;
/** Si los dos relojes de la compu no avanzaron igual, alguien cambió la hora o la compu estuvo dormida. */
const DE_MAS = 2000;

export function crearHora(compu = Date.now, corrido = () => performance.now()) {
  let dicha: { nube: number; compu: number; corrido: number } | null = null;

  function ahora(): number | null {
    if (!dicha) return null;
    const paso = corrido() - dicha.corrido;
    return Math.abs(compu() - dicha.compu - paso) > DE_MAS ? null : dicha.nube + paso;
  }

  return {
    ahora,
    poner(nube: number) {
      const antes = ahora();
      // Entre dos respuestas seguidas nunca va para atrás.
      if (antes !== null && Math.abs(nube - antes) < FINO) return;
      dicha = { nube, compu: compu(), corrido: corrido() };
    },
  };
}
