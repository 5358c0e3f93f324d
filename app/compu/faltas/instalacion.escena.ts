// Lo que le puede faltar a una instalación en una Mac: su Python, los certificados o su lugar en
// Aplicaciones. Lo dicen «¿Mi compu sirve?», «Tu compu» y las copias del despacho que no llegan.

import { conLateral, enHoja } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { leerCompu } from '../../../photo/parte_compu.ts';
import {
  type CasoDeCopias,
  foto as deLasCopias,
} from '../../distancia/copias/principal/ejemplo.ts';
import { foto as deLinux } from '../linux/principal/ejemplo.ts';
import { MAC, revisada } from './comun/ejemplo.ts';
import type { LoMedido } from './comun/revisar.ts';
import type { PythonProbe } from './comun/revision.ts';
import { foto as deLaCompu } from './principal/ejemplo.ts';

/**
 * A Python with nothing wrong, as the starting point: the certificates case spreads it and changes
 * two fields, while the case outside Aplicaciones passes it whole so that no Python fault joins
 * the one being looked at.
 */
const PYTHON: PythonProbe = {
  version: '3.14.3',
  certificados: 'sistema',
  adentro: true,
  ruta: '',
};
/** A dónde no se manda a nadie: basta con instalar Varemo otra vez. */
const A_MANO = /Install Certificates|macOS installer|Finder|Terminal|python\.org/;
/**
 * The footer as `leerCompu` gives it back, buttons parted by a bar and the main one marked with an
 * asterisk. It is compared whole, so a change in order or in which button is the main one also
 * fails.
 */
const REVISAR_Y_BAJAR = 'Revisar otra vez | Bajar Varemo otra vez*';

/**
 * Takes one window through three Mac states: no Python, no certificates, and opened from outside
 * Aplicaciones. The first two must block with the same footer; the third only warns, so its footer
 * is just «Seguir».
 */
async function compu(marco: Marco): Promise<void> {
  const { js, dice, clicEn, lee, revisa, foto } = marco;
  // Each call lays its measurements over `MAC` and not over the previous case, so faults don't
  // pile up from one to the next. The check is built here and handed to the page as an argument,
  // and then the screen is read back.
  const ver = async (medido: Partial<LoMedido>) => {
    const suya = revisada({ ...MAC, ...medido });
    await js(una => window.mostrarCompu(una), suya);
    return leerCompu(marco);
  };

  const sinPython = await ver({ python: null });
  const [falta] = sinPython.faltas;
  dice(
    sinPython.seVe &&
      sinPython.titulo === 'A tu compu le falta algo' &&
      sinPython.faltas.length === 1 &&
      falta?.titulo === 'Falta Python 3.14' &&
      !falta.botones &&
      sinPython.nota.includes('Sin esto no puede seguir') &&
      falta.pasos.join().includes('Vuelve a instalar Varemo') &&
      !A_MANO.test(sinPython.todo) &&
      sinPython.pie === REVISAR_Y_BAJAR,
    `sin Python no se puede seguir: lo principal es bajar Varemo otra vez (${falta?.titulo}; ${sinPython.pie})`,
  );
  await revisa('¿Mi compu sirve?, sin Python');
  await foto('inst-compu-sin-python');

  // Python is there, so this isn't the previous fault: `certificados: null` is what has to produce
  // the single certificates fault.
  const sinCertificados = await ver({
    python: { ...PYTHON, certificados: null, adentro: false },
  });
  const [certificados] = sinCertificados.faltas;
  dice(
    sinCertificados.faltas.length === 1 &&
      certificados?.titulo === 'Tu Python no reconoce los certificados' &&
      certificados.pasos.join().includes('Vuelve a instalar Varemo') &&
      !A_MANO.test(sinCertificados.todo) &&
      sinCertificados.pie === REVISAR_Y_BAJAR,
    `sin los certificados, lo mismo, sin mandar a nadie a la Terminal ni a otra página (${JSON.stringify(certificados)})`,
  );
  await revisa('¿Mi compu sirve?, sin certificados');
  await foto('inst-compu-certificados');

  const fuera = await ver({ python: PYTHON, enAplicaciones: false });
  dice(
    fuera.titulo === 'Varemo no está en Aplicaciones' &&
      fuera.nota.includes('no le falta nada') &&
      fuera.faltas.length === 1 &&
      !fuera.faltas[0]!.titulo &&
      fuera.faltas[0]!.botones === 'Moverlo a Aplicaciones' &&
      fuera.pie === 'Seguir*',
    `abierto desde fuera de Aplicaciones se dice una vez, y se puede seguir (${fuera.titulo}; ${fuera.pie})`,
  );
  await revisa('¿Mi compu sirve?, fuera de Aplicaciones');
  await foto('inst2-compu-aplicaciones');
  // The first click only opens the question in its place; the photo above had to be taken before
  // it.
  await clicEn('#compu-faltas button');
  const pregunta = await lee('#compu-faltas .pregunta-quita');
  dice(
    pregunta?.seVe &&
      pregunta.texto.includes('¿Mover Varemo a Aplicaciones?') &&
      pregunta.texto.includes('Lo tuyo no se toca') &&
      pregunta.botones.map(([texto]) => texto).join() === 'Cancelar,Moverlo',
    `antes de moverlo dice qué pasa y pregunta (${pregunta?.texto})`,
  );
  await revisa('¿Mi compu sirve?, fuera de Aplicaciones, con su pregunta');
  await foto('inst-compu-aplicaciones');
  // The plain selector takes the first button, which the check above has just proved to be
  // «Cancelar», so the question closes without asking for the move.
  await clicEn('#compu-faltas .pregunta-quita button');
  // The check's own screen has to be left first, because the notice at the top is read from the
  // assistant's view.
  await js("mostrar('asistente')");
  const aviso = await lee('#aviso-compu');
  dice(
    aviso?.seVe && aviso.texto === 'Varemo no está en Aplicaciones',
    `el aviso de arriba lo dice con las mismas palabras (${aviso?.texto})`,
  );
  await foto('inst2-aviso-aplicaciones');
  // Puts the plain `MAC` back so the Aplicaciones warning doesn't reach the next parts, and then
  // leaves the check's screen, which `ver` has just opened again.
  await ver({});
  await js("mostrar('asistente')");
}

/** Con la lista entera: a la vista están las primeras cinco. */
async function leerPiezas({ js, clicEn }: Marco) {
  const MAS = '#ver-mas-tucompu';
  // Read before the click, while the list is still folded: with ten pieces and five in view it
  // says «Ver 5 más».
  const mas = await js(cual => document.querySelector(cual)!.textContent!, MAS);
  await clicEn(MAS);
  // This runs inside the page, so it returns plain strings instead of elements. A piece without a
  // chip gives an empty string, which then fails the comparison with «Bien» instead of throwing.
  const visto = await js(() => {
    const suya = document.querySelector('#tucompu')!;
    return {
      piezas: [...suya.querySelectorAll('.compu-pieza')].map(una => ({
        nombre: una.querySelector('.nombre-papel')!.textContent!,
        chip: una.querySelector('.chip')?.textContent ?? '',
      })),
      acciones: [...suya.querySelectorAll('.compu-piezas .bloque-botones button')]
        .map(uno => uno.textContent)
        .join(),
      renglon: document.querySelector('#tucompu-estado')!.textContent!,
    };
  });
  // The same button folds the list again, leaving the sheet as it was found.
  await clicEn(MAS);
  return { ...visto, mas };
}

/**
 * Looks at the sheet twice: first with the sample's ten pieces all well, then with five of them
 * absent.
 */
async function tuCompu(marco: Marco): Promise<void> {
  const { dice, hasta, pon, revisa, foto } = marco;
  const abrir = (adentro: () => Promise<unknown>) =>
    conLateral(marco, () => enHoja(marco, '#tucompu-boton', 'tucompu', adentro));
  // Waits for the overall chip, since the pieces are not there as soon as the sheet opens. The
  // text goes inside single quotes in the expression, so it can't contain one.
  const enGeneral = (texto: string) =>
    hasta(`document.querySelector('#tucompu h3 + * .chip')?.textContent === '${texto}'`);

  await abrir(async () => {
    await enGeneral('Todo bien');
    await revisa('Tu compu, todo bien');
    await foto('inst-tucompu');
    const { piezas, acciones, mas } = await leerPiezas(marco);
    dice(
      piezas.length === 10 &&
        piezas.every(({ chip }) => chip === 'Bien') &&
        piezas.some(({ nombre }) => nombre === 'Python · 3.14.3') &&
        acciones === 'Revisar otra vez,Copiar' &&
        mas === 'Ver 5 más',
      `«Tu compu», con cada pieza y su versión (${piezas.length}; ${acciones}; ${mas})`,
    );
  });

  // Five pieces become null, but only Python should count as missing. The other four are expected
  // as «No hace falta», hence the 4 compared below.
  pon(deLaCompu, {
    piezas: {
      ...deLaCompu.piezas,
      python: null,
      claude: null,
      libreoffice: null,
      poppler: null,
      tesseract: null,
    },
  });
  // The sheet is opened inside the callback so that each pass gets a fresh one, and the suffix
  // keeps the photo names of the passes apart.
  await enLasDos(marco, sufijo =>
    abrir(async () => {
      await enGeneral('Falta algo');
      await revisa(`Tu compu, sin Python${sufijo}`);
      await foto(`inst-tucompu-falta${sufijo}`);
      const { piezas, renglon } = await leerPiezas(marco);
      const sinFalta = piezas.filter(({ chip }) => chip === 'No hace falta').length;
      dice(
        piezas[0]?.nombre === 'Python · No está' &&
          piezas[0].chip === 'Falta' &&
          renglon === 'Falta Python' &&
          sinFalta === 4,
        `sin Python, lo que falta va primero y en Configuración; lo que todavía no hace falta, en gris${sufijo} (${piezas[0]?.nombre}; ${renglon}; ${sinFalta})`,
      );
    }),
  );
}

/** «Del despacho» cuando esta compu no puede traer las copias: por qué, y qué se puede hacer ahí mismo. */
async function copias(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, pon, lee, revisa, foto } = marco;
  const TABLA = '#despacho-tabla';
  // Sets the sample's answer before pressing the button that asks for it, then waits for a phrase
  // of that case. The phrase must not appear in the previous case's text, or the wait would end on
  // the old table.
  const en = async (como: CasoDeCopias, frase: string, boton: string) => {
    pon(deLasCopias, { como });
    await clicEn(boton);
    await hasta(`document.querySelector('${TABLA}').textContent.includes('${frase}')`);
    const visto = await lee(TABLA);
    return {
      texto: visto?.texto ?? '',
      botones: (visto?.botones ?? []).map(([texto]) => texto).join(),
    };
  };
  // Without an index this finds the first button, «Volver a revisar», which reloads the table for
  // the later cases; with `:nth-child(2)` it is «Mandar diagnóstico».
  const VOLVER = `${TABLA} .bloque-botones button`;

  const certificados = await en('certificados', 'no reconoce el certificado', '#del-despacho');
  dice(
    certificados.texto.includes('no reconoce el certificado') &&
      certificados.texto.includes('no es tu internet') &&
      !certificados.texto.includes('Todavía ninguna compu') &&
      certificados.botones === 'Volver a revisar,Mandar diagnóstico',
    `sin certificados, las copias dicen por qué no llegan (${certificados.texto})`,
  );
  await revisa('las copias, sin certificados');
  await foto('inst-copias-certificados');
  await clicEn(`${VOLVER}:nth-child(2)`);
  // The send button is disabled until the diagnosis is ready; reading the sheet earlier could
  // catch it half filled.
  await hasta("!document.querySelector('#diagnostico-mandar').disabled");
  const [hoja, mandar] = [await lee('#diagnostico'), await lee('#diagnostico-mandar')];
  dice(
    hoja?.seVe &&
      hoja.texto.includes('Las copias de las auditorías') &&
      mandar?.texto === 'Mandar diagnóstico',
    'el diagnóstico de las copias queda listo para mandarse',
  );
  await revisa('el diagnóstico de las copias');
  await foto('inst-copias-diagnostico');
  await clicEn('#diagnostico-cerrar');

  const sinPython = await en('sin_python', 'falta Python', VOLVER);
  dice(
    sinPython.texto.includes('falta Python 3.14 en esta compu') &&
      sinPython.botones.includes('Mandar diagnóstico'),
    `sin Python también (${sinPython.texto})`,
  );
  await foto('inst-copias-sin-python');

  // The copies' answer isn't enough for this case: Linux must also be active and not ready, and
  // the page has to read that state again before the table is drawn. The final `null` keeps the
  // page's own result from being sent back.
  pon(deLinux, { estado: { ...deLinux.estado, activo: true, listo: false } });
  await js('leerLinux().then(() => null)');
  const sinLinux = await en('sin_linux', 'Linux, donde corren', VOLVER);
  dice(
    sinLinux.texto.includes('una sola vez') &&
      !sinLinux.texto.includes('arriba') &&
      sinLinux.botones === 'Volver a revisar,Mandar diagnóstico,Preparar mi compu',
    `en Windows sin Linux, con qué se arregla ahí mismo (${sinLinux.texto} ${sinLinux.botones})`,
  );
  await revisa('las copias, en Windows sin Linux');
  await foto('inst2-copias-sin-linux');
  // The accent button is «Preparar mi compu», the one this case adds to the two that the
  // certificates case has.
  await clicEn(`${TABLA} .boton-acento`);
  const [titulo, principal, ahoraNo] = [
    await lee('#vista-linux-titulo'),
    await lee('#linux-principal'),
    await lee('#linux-volver'),
  ];
  dice(
    titulo?.seVe &&
      titulo.texto === 'Preparemos tu compu' &&
      principal?.texto === 'Preparar mi compu' &&
      ahoraNo?.texto === 'Ahora no',
    '«Preparar mi compu» lleva a prepararla, con «Ahora no»',
  );
  await foto('inst2-copias-preparar');
  await clicEn('#linux-volver');
  // Read again after going back, because what matters is that «Ahora no» returns to the table it
  // was opened from.
  const regreso = await lee(TABLA);
  dice(regreso?.seVe, '«Ahora no» regresa a las copias');
  await js('salirDelDespacho()');
}

/**
 * The parts run one after another on the same window, so each has to leave its screen before the
 * next begins.
 */
export const instalacion = recorrido({ nombre: 'instalacion', etiqueta: 'inst' }, async marco => {
  await marco.parte('¿Mi compu sirve?', () => compu(marco));
  await marco.parte('Tu compu', () => tuCompu(marco));
  await marco.parte('las copias', () => copias(marco));
});
