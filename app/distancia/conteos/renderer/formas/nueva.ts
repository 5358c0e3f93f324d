// Lo que comparten las dos formas que arman un conteo: lo que falta se dice antes de preguntar, y lo escrito se queda si
// la hoja se cierra.
import { alDecirQueSi } from '../../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../../cimientos/piezas/comun/borradores.ts';
import { montar } from '../../../../cimientos/piezas/renderer/campos/fecha.ts';
import { mensajeDeForma } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import { botonesJuntos } from '../../../../cimientos/piezas/renderer/comunes.ts';
import {
  camposDe,
  formaConBorrador,
} from '../../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import {
  type PanelDePregunta,
  preguntaEn,
} from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../../cimientos/preguntas/comun/registros.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { hoyIso } from '../../../../cimientos/texto/comun/fecha.ts';
import { type Caso, faltaAlgo } from './falta.ts';

export interface PorArmar {
  trabajo: Trabajo;
  cerrar(): void;
  alArmar(id: string): unknown;
}

interface FormaNueva {
  clave: 'lista' | 'arqueo';
  contenido: readonly Node[];
  campos: readonly HTMLInputElement[];
  fecha: CampoFecha;
  armar: string;
  falta: () => readonly Caso[];
  pregunta: () => ActionQuestion;
  mandar: (vez: string) => Promise<{ ok: true; id: string } | { error: string }>;
}

export interface CampoFecha {
  caja: HTMLElement;
  campo: HTMLInputElement;
  alEscoger: (f: () => void) => void;
  refrescar: () => void;
}

/** El día, que empieza en hoy. */
export function campoFecha(etiqueta: string): CampoFecha {
  const campo = nodo('input');
  campo.value = hoyIso();
  const caja = con(nodo('div', 'campo-con-rotulo'), nodo('span', 'toma-rotulo', etiqueta), campo);
  let avisar = () => {};
  const { refrescar } = montar(campo, { etiqueta, alCambiar: () => avisar() });
  return {
    caja,
    campo,
    refrescar,
    alEscoger: f => {
      avisar = f;
    },
  };
}

/** Las que se están armando. Cerrar la hoja y abrirla otra vez no las arma dos veces. */
const enCamino = new Set<string | null>();
const YA_VA = 'Ya se está armando: sale en su lista en un momento.';

export function formaNueva(cuerpo: HTMLElement, hoja: PorArmar, una: FormaNueva): void {
  const forma = nodo('form', 'toma-forma toma-nueva');
  const mensaje = mensajeDeForma();
  const cancelar = boton('boton-texto', 'Cancelar');
  cancelar.type = 'reset';
  const armar = boton('boton-acento', una.armar);
  armar.type = 'submit';
  const acciones = botonesJuntos('hoja-acciones', mensaje.renglon, cancelar, armar);
  con(forma, ...una.contenido, acciones);
  const { campo: fecha } = una.fecha;
  const escritos = camposDe(...una.campos);
  const campos = {
    // Quien no escogió el día cuenta hoy, aunque haya empezado a escribir ayer.
    leer: () => ({ escritos: escritos.leer(), fecha: fecha.value === hoyIso() ? '' : fecha.value }),
    poner(antes: { escritos: ReturnType<typeof escritos.leer>; fecha: string }) {
      escritos.poner(antes.escritos);
      if (antes.fecha) fecha.value = antes.fecha;
    },
  };
  const llave = llaveDe('toma', hoja.trabajo, una.clave);
  const borrador = formaConBorrador(forma, llave, campos);
  una.fecha.refrescar();
  una.fecha.alEscoger(borrador.anotar);
  if (enCamino.has(llave)) mensaje.decir(YA_VA);
  let panel: PanelDePregunta | null = null;

  // Lo que se pregunta es siempre lo que está escrito.
  forma.addEventListener('input', () => {
    if (panel?.isConnected) panel.decirOtra?.(una.pregunta());
  });
  forma.addEventListener('reset', () => {
    borrador.quitar();
    hoja.cerrar();
  });
  forma.addEventListener('submit', suceso => {
    suceso.preventDefault();
    if (enCamino.has(llave)) return mensaje.decir(YA_VA);
    if (faltaAlgo(una.falta(), mensaje, panel)) return;
    const alSi = async () => {
      enCamino.add(llave);
      const mandado = alDecirQueSi(una.mandar(borrador.vez()));
      const { id } = await mandado.finally(() => enCamino.delete(llave));
      borrador.quitar();
      setTimeout(() => hoja.alArmar(id));
    };
    panel = preguntaEn(forma, una.pregunta(), alSi, { reemplaza: acciones });
  });
  cuerpo.replaceChildren(forma);
}
