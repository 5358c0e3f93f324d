// «Juntas del equipo»: un rato para juntar lo que vio cada quien, con su minuta. Se anotan en la compu que la lleva.
import { soloVer } from '../../../../cimientos/panel/renderer/copia.ts';
import { sinDespacho } from '../../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre } from '../../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { campoTexto } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerFilas } from '../../../../cimientos/piezas/renderer/filas_vivas.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { conComas } from '../../../../cimientos/texto/comun/cifras.ts';
import { conMinuscula } from '../../../../cimientos/texto/comun/fecha.ts';
import { siEsCorta } from '../../../piezas/renderer/caja.ts';
import { renglonDelSocio } from '../../../piezas/renderer/renglon.ts';
import { LARGO } from '../../comun/puente.ts';
import type { JuntaDelEquipo as Junta } from '../../comun/revisor.ts';
import {
  leToca,
  lineasDeLaJunta,
  PARA_QUE,
  pastillaDeJuntas,
  pastillaDeLaJunta,
} from '../../comun/tarjetas/juntas.ts';
import { avisoCalidad, cajaCalidad } from '../caja.ts';
import { mandarCalidad } from '../mandar.ts';
import { type Tarjeta, tarjetaCalidad } from '../tarjeta.ts';

const QUIENES = '¿Quiénes estuvieron?';
const faltanQuienes = siEsCorta(3, 'Escribe quiénes estuvieron.');
const faltaMinuta = siEsCorta(20, 'Escribe en unas líneas lo que salió.');
/** Sólo pasa con las dos que se juntaron: la caja no deja escribir más. */
function sobra(minuta: string): string | null {
  const demas = minuta.trim().length - LARGO.minuta;
  return demas > 0
    ? `Aquí caben ${conComas(LARGO.minuta)} letras: quítale ${conComas(demas)}.`
    : null;
}

function anotar({ momento, titulo, hecha }: Junta, fila: HTMLElement, botones: HTMLElement): void {
  const quienes = campoTexto(QUIENES, QUIENES, LARGO.asistieron);
  quienes.value = hecha?.asistieron ?? '';
  let vista = hecha?.minuta;
  /** Dos la pueden escribir a la vez, cada quien en su compu: lo que la otra ya guardó se queda junto a esto. */
  function siLlegoOtra(minuta: string): string | null {
    const otra = visor?.calidad?.juntas?.find(una => una.momento === momento)?.hecha;
    if (!otra || otra.minuta === vista || minuta.includes(otra.minuta)) return null;
    vista = otra.minuta;
    const caja = panel!.querySelector<HTMLTextAreaElement>('.porque-campo')!;
    caja.value = `${minuta.trim()}\n\n${otra.minuta}`;
    caja.dispatchEvent(new Event('input', { bubbles: true }));
    return `${otra.quien} también la anotó mientras escribías: lo suyo quedó abajo de lo tuyo. Revísalo y guárdala otra vez.`;
  }
  const panel = cajaCalidad(fila, botones, {
    donde: `junta:${momento}`,
    pregunta: `¿Anotas la junta de ${conMinuscula(titulo)}?`,
    texto:
      'Queda con tu nombre y la fecha de hoy, con la auditoría. Unas líneas bastan: lo que vio cada quien, lo raro y lo que sigue.',
    campo: 'Lo que salió de la junta',
    boton: 'Guardar la minuta',
    partes: [quienes],
    escrito: hecha?.minuta ?? '',
    conRenglones: true,
    alto: 3,
    largo: LARGO.minuta,
    falta: minuta =>
      faltanQuienes(quienes.value) ?? faltaMinuta(minuta) ?? siLlegoOtra(minuta) ?? sobra(minuta),
    alMandar(minuta, en) {
      const quien = visor?.correcciones?.yo?.nombre || miNombre() || 'Alguien del equipo';
      const asistieron = quienes.value.trim();
      return mandarCalidad('calidad_junta', { momento, asistieron, minuta, quien }, en);
    },
  });
}

function filaDeLaJunta(junta: Junta, seAnota: boolean, laPrimera: boolean): HTMLElement {
  const { titulo, momento, hecha } = junta;
  const partes = {
    titulo,
    pastilla: pastillaDeLaJunta(junta),
    lineas: lineasDeLaJunta(junta),
    renglon: null,
    aviso: avisoCalidad.en(`junta:${momento}`),
    lista: hecha && nodo('p', 'nota-papel calidad-minuta tal-cual', hecha.minuta),
  };
  return renglonDelSocio(partes, (botones, fila) => {
    // Con su fecha no cabe junto al título en una ventana chica: baja entera.
    fila.querySelector('.pastillas')?.classList.add('larga');
    if (!seAnota) return;
    const dice = hecha ? 'Cambiar la minuta' : 'Anotar la junta';
    const clase = laPrimera ? 'boton-acento' : 'boton-vidrio';
    botones.append(boton(clase, dice, () => anotar(junta, fila, botones)));
  });
}

const lista = nodo('div', 'filas');

export const tarjetaJuntas: Tarjeta = {
  clave: 'juntas',
  // Quien trabaja por su cuenta no tiene con quién juntarse.
  hay: ({ juntas }) => (juntas ?? []).some(({ hecha }) => hecha || !sinDespacho()),
  renglones({ juntas, fechado }, _, de) {
    const suyas = juntas ?? [];
    const laPrimera = suyas.find(leToca);
    const seAnotan = !soloVer && !fechado;
    ponerFilas(lista, suyas, {
      clave: ({ momento }) => momento,
      fila: una => filaDeLaJunta(una, seAnotan, una === laPrimera),
      con: [de, seAnotan, laPrimera?.momento],
    });
  },
  fila({ juntas }) {
    const suyas = juntas ?? [];
    const partes = {
      titulo: 'Juntas del equipo',
      pastilla: pastillaDeJuntas(suyas),
      lineas: PARA_QUE,
      contexto: 'Las juntas cortas del equipo a media auditoría',
    };
    return tarjetaCalidad(partes, (_, fila) => fila.append(con(nodo('div', 'textos'), lista)));
  },
};
