// Lo que se le dice un momento a quien acaba de decidir, en la tarjeta de lo que decidió.
//
//   avisoSocio.poner('marcha', 'Listo: quedó con tu nombre.', en);
//   con(textos, avisoSocio.en('marcha'));
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { nodo } from '../../../cimientos/piezas/renderer/nodo.ts';

const DURA = 20_000;

interface DondeDecidio {
  trabajo: unknown;
  ejercicio?: unknown;
}

interface ComoQuedo {
  mensaje?: string;
  /** Salió de una copia: lo que se dijo al mandarla deja de ser cierto cuando se ve en qué quedó. */
  sigueEnCamino?: () => boolean;
}

/** En cuál auditoría, y a quién: a la siguiente persona de esta compu no se le dice. */
const deCual = (en: DondeDecidio | null) =>
  JSON.stringify([en?.trabajo, String(en?.ejercicio ?? ''), visor?.correcciones?.yo?.personaId]);

export function avisoTrasDecidir<Donde extends string = string>() {
  let ultimo: {
    donde: Donde;
    texto: string;
    hasta: number;
    de: string;
    sigue: () => boolean;
  } | null = null;
  const elFresco = () => {
    if (!ultimo || ultimo.hasta <= Date.now() || ultimo.de !== deCual(visor)) return null;
    return ultimo.sigue() ? ultimo : null;
  };
  return {
    /** `en`, donde se picó: al contestar el programa ya se puede estar viendo otra. */
    poner(
      donde: Donde,
      texto: string,
      en: DondeDecidio,
      { sigueEnCamino: sigue = () => true }: ComoQuedo = {},
    ): void {
      ultimo = { donde, texto, hasta: Date.now() + DURA, de: deCual(en), sigue };
    },
    /** Su renglón, si es de ahí, de esta auditoría y de hace un momento. */
    en(donde: Donde): HTMLElement | null {
      const fresco = elFresco();
      if (fresco?.donde !== donde) return null;
      const renglon = nodo('p', 'mensaje-campo', fresco.texto);
      renglon.role = 'status';
      return renglon;
    },
    /** Cambia cuando hay otro, o ya ninguno: para los renglones que lo dicen. */
    vez: (): number => elFresco()?.hasta ?? 0,
    olvidar(): void {
      ultimo = null;
    },
  };
}

/** El de lo que decide el socio que firma. */
export const avisoSocio = avisoTrasDecidir();
