// Lo que alguien pregunta cada tanto, casi siempre lo mismo: lo de la vez anterior va junto, en un solo encargo a quien lee
// las carpetas, y mientras nada cambie la respuesta es sólo ésa.
//
//   const repaso = crearRepaso(puerta);
//   if (await repaso.sigueIgual()) return;
//   const hoy = await repaso.empezar(trabajo);
//   await hoy.datos(ruta);
//   hoy.acabar();
import type { Datos, Entrada, Puerta } from './puerta.ts';

type LaPuerta = Pick<Puerta, 'datos' | 'listar' | 'repasar'>;

function crearPreguntas<T>(
  preguntar: (ruta: string) => Promise<T>,
  sonIguales: (antes: T, ahora: T) => boolean,
) {
  /** Lo que dijo el último repaso. */
  let dichas = new Map<string, Promise<T>>();
  /** Lo que alguien quiso saber desde entonces. */
  let pedidas = new Map<string, Promise<T>>();
  return {
    /** Las que se quisieron saber; si son las de la otra vez, en su mismo orden. */
    porRepasar() {
      const mismas =
        pedidas.size === dichas.size && [...pedidas.keys()].every(ruta => dichas.has(ruta));
      return { mismas, rutas: [...(mismas ? dichas : pedidas).keys()] };
    },
    tomar(rutas: readonly string[], nuevas: readonly Promise<T>[]): void {
      dichas = new Map(nuevas.map((una, i) => [rutas[i]!, una]));
      // A lo mejor ya nadie pregunta por ella.
      for (const una of nuevas) una.catch(() => {});
    },
    /** Lo que se dijo al preguntar por cada una es lo que dice el último repaso. */
    async siguen(): Promise<boolean> {
      const antes = pedidas;
      pedidas = new Map(dichas);
      try {
        for (const [ruta, dicha] of dichas)
          if (!sonIguales(await antes.get(ruta)!, await dicha)) return false;
        return true;
      } catch {
        return false;
      }
    },
    empezar(): void {
      pedidas = new Map();
    },
    contestar(ruta: string): Promise<T> {
      const dicha = pedidas.get(ruta) ?? dichas.get(ruta) ?? preguntar(ruta);
      pedidas.set(ruta, dicha);
      return dicha;
    },
  };
}

export function crearRepaso(puerta: LaPuerta) {
  const datos = crearPreguntas<Datos | null>(
    ruta => puerta.datos(ruta),
    (antes, ahora) => antes?.cambio === ahora?.cambio && antes?.bytes === ahora?.bytes,
  );
  const listas = crearPreguntas<readonly Entrada[]>(
    ruta => puerta.listar(ruta),
    (antes, ahora) => antes === ahora || antes.length + ahora.length === 0,
  );
  let huella: string | undefined;
  let ultima = '';

  /** Pregunta otra vez por todo; contesta si sigue como en el repaso anterior. */
  async function repasar(): Promise<boolean> {
    const [archivos, carpetas] = [datos.porRepasar(), listas.porRepasar()];
    const conocida = archivos.mismas && carpetas.mismas ? huella : undefined;
    const hay = archivos.rutas.length + carpetas.rutas.length > 0;
    // Si una carpeta no contesta, se pregunta por cada cosa: las demás sí lo hacen.
    const dicho = hay
      ? await puerta.repasar(archivos.rutas, carpetas.rutas, conocida).catch(() => undefined)
      : { huella: undefined, datos: [], listas: [] };
    if (dicho === null) return true;
    huella = dicho?.huella;
    datos.tomar(archivos.rutas, dicho?.datos ?? []);
    listas.tomar(carpetas.rutas, dicho?.listas ?? []);
    return !hay;
  }

  return {
    /** Nada de lo que se contestó la última vez ha cambiado. */
    async sigueIgual(): Promise<boolean> {
      if (await repasar()) return true;
      const siguen = [await datos.siguen(), await listas.siguen()];
      return huella !== undefined && !siguen.includes(false);
    },

    /** Desde aquí y hasta `acabar`, cada cosa se contesta como está ahora. Lo de otra auditoría ya no se repasa. */
    async empezar(de: string) {
      if (de !== ultima) {
        datos.empezar();
        listas.empezar();
      }
      ultima = de;
      await repasar();
      datos.empezar();
      listas.empezar();

      let sigue = true;
      return {
        datos: (ruta: string) => (sigue ? datos.contestar(ruta) : puerta.datos(ruta)),
        listar: (ruta: string) => (sigue ? listas.contestar(ruta) : puerta.listar(ruta)),
        acabar(): void {
          sigue = false;
        },
      };
    },
  };
}
