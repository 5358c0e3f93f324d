// La persona a veces pausa su antivirus para entrar a Claude o a OneDrive: aquí se cuida que no se quede
// así. Cada mirada abre un PowerShell, y por eso sólo se mira cuando es probable.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { enJson, preguntarAWindows } from '../../../cimientos/programas/principal/powershell.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { antivirusQueRevisa } from '../comun/antivirus.ts';
import {
  AVISO_PAUSA,
  avisoCarpetaCliente,
  confirmarPausa,
  estadosAntivirus,
  PAUSA_CONFIRMA,
  pausaAntivirus,
  type Sospecha,
  type Vistos,
} from '../comun/pausa.ts';
import type { antivirus } from '../comun/puente.ts';
import { sondaAntivirus } from './sondas.ts';

const MINUTO = 60_000;
const LIMITE = 20_000;
const OTRA_MIRADA = 5 * MINUTO;
const MIRADAS = 12;
/** La segunda mirada cae pasado el plazo, no antes. */
const COLCHON = 2000;

/** Si Windows no dejó preguntar, no dice nada: no es que no haya antivirus. */
const SONDA_ANTIVIRUS_ESTADO = `
$ErrorActionPreference = 'Stop'
$lista = @(Get-CimInstance -Namespace root/SecurityCenter2 -ClassName AntiVirusProduct | ForEach-Object {
  [pscustomobject]@{ nombre = ([string]$_.displayName).Trim(); estado = [int64]$_.productState }
})
${enJson('$lista')}`;

interface Piezas {
  /** Mientras se fotografía no se pregunta nada. */
  foto: boolean;
  sistema: Pick<Sistema, 'plataforma' | 'entorno' | 'datos'>;
  anotar: (texto: string) => void;
  /** Cambió el que está en pausa. */
  decir: (enPausa: string | null) => void;
  /** La aplicación no está al frente: se le avisa con una notificación. */
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  ahora?: () => number;
  /** Para que una prueba no espere minutos. */
  despues?: (ms: number, tarea: () => void) => () => void;
}

function reloj(ms: number, tarea: () => void) {
  const suyo = setTimeout(tarea, ms);
  return () => clearTimeout(suyo);
}

export function crearPausa(piezas: Piezas) {
  const { sistema, anotar, decir, notificar, ahora = Date.now, despues = reloj } = piezas;
  const cuaderno = crearCuaderno<{ vistos: Vistos }>(
    join(sistema.datos, 'antivirus.json'),
    leido => {
      const vistos = esRegistro(leido) && esRegistro(leido.vistos) ? leido.vistos : {};
      const textos = Object.entries(vistos).filter(([, cuando]) => typeof cuando === 'string');
      return { vistos: Object.fromEntries(textos) as Vistos };
    },
  );
  let enPausa: string | null = null;
  let sospecha: Sospecha | null = null;
  let nombres: readonly string[] | null = null;
  let dejarSegunda = () => {};
  let porMirar = false;
  let vueltas = 0;

  function cambiar(nueva: string | null): void {
    enPausa = nueva;
    vueltas = 0;
    anotar(nueva ? 'antivirus: sigue en pausa' : 'antivirus: ya está prendido');
    decir(nueva);
    if (nueva) notificar(AVISO_PAUSA(nueva));
  }

  /** Mientras siga en pausa se vuelve a mirar, a lo más una hora. */
  function otraVuelta(): void {
    porMirar = false;
    vueltas++;
    if (enPausa && vueltas <= MIRADAS) void mirar().catch(() => {});
  }

  function mirarOtraVez(ms: number): void {
    dejarSegunda();
    dejarSegunda = despues(ms + COLCHON, () => void mirar().catch(() => {}));
  }

  /** Contesta el que está en pausa. */
  async function mirar(): Promise<string | null> {
    if (piezas.foto || sistema.plataforma !== 'win32') return null;
    const salida = await preguntarAWindows(sistema, SONDA_ANTIVIRUS_ESTADO, LIMITE);
    const estados = salida === null ? null : estadosAntivirus(salida);
    const antes = await cuaderno.leer().catch(() => ({ vistos: {} }));
    if (estados) {
      nombres = [...new Set(estados.map(({ nombre }) => nombre))];
      const visto = pausaAntivirus(estados, antes.vistos, ahora(), enPausa);
      await cuaderno.cambiar(() => ({ vistos: visto.vistos })).catch(() => {});
      const confirmada = confirmarPausa(visto.enPausa, enPausa, sospecha, ahora());
      sospecha = confirmada.sospecha;
      dejarSegunda();
      if (confirmada.otraVez !== null) mirarOtraVez(confirmada.otraVez);
      if (confirmada.pausa !== enPausa) cambiar(confirmada.pausa);
    } else if (sospecha && ahora() - sospecha.desde < MIRADAS * OTRA_MIRADA) {
      // Sin otra, nadie sabría que se quedó en pausa.
      mirarOtraVez(PAUSA_CONFIRMA);
    }
    if (enPausa && !porMirar && vueltas < MIRADAS) {
      porMirar = true;
      despues(OTRA_MIRADA, otraVuelta);
    }
    return enPausa;
  }

  const respuestas: Respuestas<typeof antivirus> = {
    pasoConAntivirus: async () => ({ enPausa: await mirar().catch(() => enPausa) }),
    async antivirusCarpeta() {
      if (sistema.plataforma !== 'win32') return null;
      nombres ??= await sondaAntivirus(sistema);
      return avisoCarpetaCliente(nombres && antivirusQueRevisa(nombres));
    },
  };

  return { mirar, enPausa: () => enPausa, nombres: () => nombres, respuestas };
}
