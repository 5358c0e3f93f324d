// «El expediente de Varemo», en la hoja de la cuenta: con él, el despacho aprueba la versión que usa.
import { conmigo } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { botonQueGuarda } from '../../../cimientos/piezas/renderer/botones/guarda.ts';
import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { hayBorrador } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { noSePudo, preguntaConCaja } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import { volverALaCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { DecisionDelDespacho, Expediente, VistaDelExpediente } from '../comun/vista.ts';

const TITULO = 'El expediente de Varemo';
const COMO = [
  'La norma de gestión de calidad pide que el despacho evalúe las herramientas que usa en sus auditorías, y que pueda no usar una hasta comprobar que funciona y aprobarla (NIGC 1, párrafos A100 y A101).',
  'Este expediente lo arma Varemo con lo que ya guarda, sin datos de tus clientes, en dos partes: lo general de Varemo (cómo se prueba cada versión, sus candados, la confidencialidad y cada papel con su ficha técnica) y lo de tu despacho (lo que Varemo comparó contra tu equipo y lo que aprobó tu gente, en las auditorías de esta compu y en las copias que ves de las demás).',
];
const VALE_MS = 5 * 60_000;
const LARGO = 1500;
const OPCIONES: { valor: DecisionDelDespacho; texto: string }[] = [
  { valor: 'aprobada', texto: 'La apruebo' },
  { valor: 'no_aprobada', texto: 'Todavía no' },
];

/** Armarlo lee todas las auditorías: mientras sea reciente y nadie decida otra cosa, se enseña el mismo. */
let sabido: { t: number; de: string; dicho: Expediente } | null = null;

async function leer(vista: VistaDelExpediente): Promise<Expediente | { error: string }> {
  const de = JSON.stringify([vista.quienAprueba, vista.aprobaciones]);
  if (sabido?.de === de && Date.now() - sabido.t < VALE_MS) return sabido.dicho;
  const dicho = await varemo.expedienteVer().catch(() => null);
  sabido = dicho && !('error' in dicho) ? { t: Date.now(), de, dicho } : null;
  return dicho ?? { error: 'No se pudo armar el expediente.' };
}

const resumenDe = ({ estado, version }: Expediente) => {
  const dice: Record<string, { texto: string; tono: string }> = {
    aprobada: { texto: `Aprobado para la ${version}`, tono: 'ok' },
    otra_version: { texto: `Por aprobar la ${version}`, tono: 'espera' },
    no_aprobada: { texto: 'Todavía sin aprobar', tono: 'espera' },
    sin_aprobar: { texto: 'Sin aprobar', tono: 'espera' },
  };
  return Object.hasOwn(dice, estado) ? [dice[estado]!] : [];
};

function cuentasDe({ papeles = 0, proveedor = 0, despacho = 0 }: Expediente['cuenta']) {
  const comparados = (n: number) => `${n} ${n === 1 ? 'comparado' : 'comparados'}`;
  return pastillas([
    { texto: `${papeles} ${papeles === 1 ? 'papel' : 'papeles'} con su ficha` },
    proveedor > 0
      ? { texto: `${comparados(proveedor)} en las pruebas de Varemo`, tono: 'ok' }
      : { texto: 'Sin comparar en las pruebas de Varemo' },
    despacho > 0
      ? { texto: `${comparados(despacho)} con tu equipo`, tono: 'ok' }
      : { texto: 'Sin comparar con tu equipo todavía' },
  ]);
}

const registro = ({ aprobaciones }: VistaDelExpediente) =>
  aprobaciones.length > 0 &&
  comoFunciona(
    aprobaciones.toReversed().map(({ fecha, version, quien, decision, conclusion }) => {
      const que = decision === 'aprobada' ? 'la aprobó' : 'dijo que todavía no se aprueba';
      return con(
        nodo('p', 'nota'),
        negritas(`${fecha}, Varemo ${version}:`),
        ` ${quien} ${que}. “${conclusion}”`,
      );
    }),
    `Registro de la aprobación · ${aprobaciones.length}`,
  );

export function bloqueExpediente(cuenta: Cuenta): Parte | null {
  const vista = (cuenta.expediente ?? null) as VistaDelExpediente | null;
  if (!vista) return null;
  const estado = nodo('p', 'nota', 'Revisando…');
  const cuentas = nodo('div');
  const mensaje = mensajeDeForma();
  const { renglon, decir } = mensaje;
  let leido: Expediente | null = null;

  const word = botonQueGuarda('boton-vidrio', 'En Word', {
    llave: 'expediente',
    mensaje,
    armar: () => varemo.expedienteWord(),
    espera: 'Armando el Word…',
    listo: () => 'Listo: el Word quedó donde lo guardaste.',
    noQuedo: 'El expediente de Varemo no se guardó en Word.',
  });

  function decidir(): void {
    const version = leido?.version ?? '';
    const pregunta = `¿Apruebas ${version ? `Varemo ${version}` : 'esta versión de Varemo'}?`;
    // Para ver el expediente en Word hay que cancelarla: lo escrito sigue ahí. En esta compu puede entrar otra persona.
    const llave = llaveDe('expediente', cuenta.miNombre || 'titular', version || 'esta');
    // Lo que se quedó escrito pudo ser para no aprobarla: con eso se escoge otra vez.
    const escogida = hayBorrador(llave) ? null : 'aprobada';
    const elegida = opcionesSimples(
      ...(['¿Apruebas esta versión de Varemo?', OPCIONES, escogida] as const),
      () => {},
      false,
    );
    preguntaConCaja(
      parte.parteCuerpo,
      llave,
      {
        pregunta,
        texto:
          'Queda en el registro del despacho con tu nombre, la fecha de la nube, la versión y tu conclusión, y no se borra. Si después cambias de opinión, se agrega otra.',
        boton: 'Guardar mi decisión',
        campo: 'Tu conclusión: qué revisaste del expediente y por qué la apruebas o todavía no',
        alto: 3,
        largo: LARGO,
        partes: [elegida],
        falta(escrita) {
          if (!elegida.valor()) return 'Elige si la apruebas o todavía no.';
          return escrita.replace(/\s+/g, ' ').trim().length < 20
            ? 'Escribe tu conclusión: qué revisaste y por qué la apruebas o todavía no.'
            : null;
        },
      },
      async conclusion => {
        const decision = elegida.valor() ?? 'no_aprobada';
        const hecho = await varemo
          .aprobarExpediente({ version, decision, conclusion })
          .catch(() => null);
        if (!hecho || 'error' in hecho)
          throw noSePudo(hecho?.error || 'No se pudo guardar; intenta otra vez.');
        alAbrir =
          decision === 'aprobada'
            ? 'Guardado: tu despacho aprobó esta versión de Varemo.'
            : 'Guardado: queda que esta versión todavía no se aprueba.';
        await volverALaCuenta(TITULO);
      },
      { reemplaza: botones },
    );
  }

  const aprobar = boton('boton-acento', 'Aprobar esta versión', decidir);
  // Hasta leerlo no se sabe si ya la aprobaron.
  ponerOculto(aprobar, true);
  const botones = botonesJuntos('bloque-botones', word, vista.puede && aprobar);
  const parte = parteHoja(
    TITULO,
    'sello',
    nodo(
      ...(['p', 'nota'] as const),
      'Lo que tu despacho necesita para aprobar a Varemo como herramienta de trabajo, antes de usarlo en sus auditorías.',
    ),
    con(nodo('div', 'expediente-estado'), renglon, estado, cuentas),
    comoFunciona([...COMO, conmigo(vista.quienAprueba)]),
    registro(vista),
    botones,
  );
  resumenDeParte(parte, [{ texto: 'Revisando…' }]);
  if (alAbrir) decir(alAbrir);
  alAbrir = '';

  void leer(vista).then(dicho => {
    ponerOculto(aprobar, false);
    if ('error' in dicho) {
      ponerTexto(estado, dicho.error);
      resumenDeParte(parte, [{ texto: 'No se pudo revisar', tono: 'espera' }]);
      return;
    }
    leido = dicho;
    ponerTexto(estado, conmigo(dicho.texto));
    cuentas.replaceChildren(cuentasDe(dicho.cuenta));
    resumenDeParte(parte, resumenDe(dicho));
    const ya = dicho.estado === 'aprobada';
    aprobar.textContent = ya ? 'Cambiar la decisión' : 'Aprobar esta versión';
    aprobar.classList.toggle('boton-acento', !ya);
    aprobar.classList.toggle('boton-vidrio', ya);
  });
  return parte;
}

/** Lo que se acaba de guardar se dice en la hoja, que se lee otra vez. */
let alAbrir = '';
