// La barra lateral: las auditorías de esta compu, pasar de una a otra, quitar la que no se encuentra, empezar
// una nueva y el límite de Claude.

import { SIN_CORRER } from '../../../photo/ejemplo_panel.ts';
import { CON_PENDIENTES, conAuditorias, DEL_DESPACHO, senaDe } from '../../../photo/ejemplos.ts';
import { conLateral } from '../../../photo/escena.ts';
import { limiteDeEjemplo } from '../../../photo/limite.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaLista } from '../../cimientos/nucleo/principal/ejemplo.ts';
import type { LimitsView } from '../../fila/turnos/comun/registros.ts';

const RITMO =
  'A este ritmo, tus 5 horas no se llenan antes de renovarse: se renuevan hoy a las 2 p. m.';
const [, OTRA, TERCERA] = DEL_DESPACHO;
const PERDIDA = {
  ...CON_PENDIENTES[0]!,
  empresa: 'Hotelera Muestra',
  trabajo: '/ejemplo/Hotelera Muestra',
};

const { empresa, ejercicio } = TERCERA!;
const trabajo = senaDe(TERCERA!);

/** Escondida, el panel toma su lugar y el límite que casi se llena se dice arriba. */
async function sinLaBarra({ js, dice, panel, clicEn, hasta, revisa, foto }: Marco): Promise<void> {
  await panel({ ...SIN_CORRER, trabajo, empresa, ejercicio });
  await js(limite => window.pintarLimites(limite), limiteDeEjemplo(86, 41));
  const ancho = () => js(() => document.querySelector<HTMLElement>('#visor')!.offsetWidth);
  const antes = await ancho();
  await clicEn('#ver-lateral');
  const visto = await js(() => {
    const el = (cual: string) => document.querySelector<HTMLElement>(cual)!;
    const caja = (cual: string) => el(cual).getBoundingClientRect();
    const [fila, avance, ahora] = ['#visor-tarjetas', '.tarjeta-avance', '#tarjeta-ahora'].map(
      caja,
    );
    return {
      lateral: el('#lateral').checkVisibility(),
      aviso: el('#aviso-limite').checkVisibility() ? el('#aviso-limite').textContent!.trim() : '',
      boton: el('#ver-lateral').ariaLabel,
      recuerda: localStorage.getItem('varemo-lateral'),
      ahora: el('#ahora-nada').textContent!.trim(),
      anchas: [avance!, ahora!].every(una => Math.abs(una.width - fila!.width) <= 2),
      debajo: ahora!.top >= avance!.bottom,
      altos: [avance!.height, ahora!.height].map(Math.round) as [number, number],
      arriba: Math.round(caja('#ahora-nada').top - ahora!.top),
    };
  });
  const despues = await ancho();
  dice(
    !visto.lateral &&
      despues > antes + 100 &&
      visto.aviso === 'Tu límite de Claude: 86 % de la semana' &&
      visto.boton === 'Mostrar la barra lateral' &&
      visto.recuerda === '0',
    `sin la barra lateral, el panel se ensancha (de ${antes} a ${despues} px), el límite avisa arriba (${visto.aviso}) y esta compu lo recuerda (${visto.boton}, ${visto.recuerda})`,
  );
  dice(
    visto.debajo &&
      visto.anchas &&
      visto.ahora.startsWith('Nada en curso') &&
      visto.altos[1] < 0.7 * visto.altos[0] &&
      visto.arriba < 60,
    `sin nada que corra, «Ahora» es una tira delgada bajo «Avance» ${JSON.stringify(visto)}`,
  );
  await revisa('el panel sin la barra lateral');
  await foto('m2-sin-lateral');
  await clicEn('#aviso-limite');
  dice(
    await hasta(`document.querySelector('#lateral').checkVisibility() &&
      !document.querySelector('#aviso-limite').checkVisibility()`),
    'picar el aviso la regresa, y ahí se ve el límite',
  );
}

/** El de una cuenta que trae límite de 5 horas y el de una que no. */
async function elLimite({ js, dice, clicEn, revisa, foto }: Marco): Promise<void> {
  const plegado = await js(
    casos =>
      casos.map(caso => {
        window.pintarLimites(caso);
        const resumen = document.querySelector('#limites-resumen')!;
        const nombre = document.querySelector('#limites-boton .textos > span')!;
        const { top, bottom } = nombre.getBoundingClientRect();
        return {
          dice: `${resumen.textContent} ${resumen.className}`,
          bien:
            !document.querySelector('#limites-cuerpo')!.checkVisibility() &&
            nombre.textContent === 'Tu límite de Claude' &&
            bottom - top < 24 &&
            resumen.getBoundingClientRect().top >= bottom,
        };
      }),
    [
      limiteDeEjemplo(86, 42),
      limiteDeEjemplo(31, 12),
      limiteDeEjemplo(95, 40),
      limiteDeEjemplo(40, 88),
      { ...limiteDeEjemplo(), semana: null, cinco: null, sinDato: true },
    ],
  );
  const resumenes = plegado.map(uno => uno.dice).join('; ');
  dice(
    plegado.every(({ bien }) => bien) &&
      resumenes ===
        '86 % de la semana cuenta warn; 31 % de la semana cuenta; 95 % de la semana cuenta rojo; 88 % de tus 5 horas cuenta warn; sin dato cuenta',
    `plegado, su nombre en un renglón y abajo el más alto de los dos: ámbar desde el 80 %, rojo desde el 93 % (${resumenes})`,
  );
  await clicEn('#limites-boton');
  const pintar = async (limite: LimitsView) => {
    await js(suyo => window.pintarLimites(suyo), limite);
    return js(() => {
      const caja = document.getElementById('limites-lateral')!;
      caja.scrollIntoView({ block: 'start', behavior: 'instant' });
      // biome-ignore lint/performance/useDomNodeTextContent: se lee lo que la persona ve.
      const texto = caja.innerText.replace(/\s+/g, ' ').trim();
      const resumen = document.getElementById('limites-resumen')!;
      return { texto, resumen: resumen.textContent, ambar: resumen.matches('.warn') };
    });
  };
  const sola = await pintar(limiteDeEjemplo(31, null));
  dice(
    /^Tu límite de Claude Esta semana 31 % La semana se renueva .+\.$/.test(sola.texto) &&
      sola.resumen === '31 % de la semana',
    `la cuenta que no trae límite de 5 horas sólo dice el de la semana, sin «sin dato» (${sola.texto})`,
  );
  await revisa('«Tu límite de Claude», sin 5 horas');
  await foto('zz-limite-sin-5-horas');
  const casi = await pintar(limiteDeEjemplo(86, null));
  dice(
    casi.resumen === '86 % de la semana' && casi.ambar,
    `desde el 80 %, en ámbar (${casi.resumen})`,
  );

  const juntas = await pintar({ ...limiteDeEjemplo(31, 42), ritmo: RITMO });
  dice(
    juntas.texto.includes(`Esta semana 31 % Estas 5 horas 42 % ${RITMO}`) &&
      juntas.resumen === '42 % de tus 5 horas',
    `con las dos, cuánto va de cada una y a qué ritmo (${juntas.texto})`,
  );
  await foto('zz-limite-con-5-horas');
}

const LARGO =
  'Comercializadora y Distribuidora de Productos Agroindustriales del Noroeste de México, S.A.P.I. de C.V.';

/** Los nombres de las empresas de verdad: arriba, en letra más chica; en la barra, dos renglones. */
async function nombreLargo({ js, dice, panel, revisa, foto }: Marco): Promise<void> {
  const larga = { ...DEL_DESPACHO[0]!, empresa: LARGO, trabajando: true };
  await conAuditorias(js, [larga, ...DEL_DESPACHO.slice(1)]);
  await panel({ empresa: LARGO });
  const visto = await js(() => {
    const titulo = document.querySelector<HTMLElement>('#visor-titulo')!;
    const alto = Number.parseFloat(getComputedStyle(titulo).lineHeight);
    const suyo = [...document.querySelectorAll<HTMLElement>('#auditorias .nombre-auditoria')].find(
      uno => uno.textContent!.startsWith('Comercializadora'),
    )!;
    const letra = Number.parseFloat(getComputedStyle(suyo).fontSize);
    return {
      renglones: Math.round(titulo.offsetHeight / alto),
      chica: titulo.matches('.muy-largo'),
      enLaBarra: Math.floor(suyo.offsetHeight / letra),
      completo: suyo.title || suyo.closest<HTMLElement>('[title]')?.title,
    };
  });
  dice(
    visto.renglones <= 4 && visto.chica && visto.enLaBarra === 2 && visto.completo === LARGO,
    `un nombre muy largo cabe arriba y en la barra, donde se lee completo al pasar el cursor ${JSON.stringify(visto)}`,
  );
  await revisa('el nombre largo');
  await foto('u-nombre-largo');
  await conAuditorias(js, DEL_DESPACHO);
}

/** Se empezó aquí por error: otro equipo ya la llevaba. */
async function laLlevanAparte(marco: Marco): Promise<void> {
  const { js, dice, clicEn, lee, revisa, foto } = marco;
  const antes = deLaLista.otras;
  const aparte = { [ejercicio!]: ['Laura Medina', 'Luis Vera'] };
  await conAuditorias(
    js,
    antes.map(una => (una.trabajo === TERCERA!.trabajo ? { ...una, aparte } : una)),
  );
  const CAJA = '#auditorias li:has(.actual) .caja-auditoria';
  const dicha = await lee(CAJA);
  await foto('la-llevan-aparte');
  await clicEn(`${CAJA} button`);
  const pregunta = await lee(`${CAJA} .pregunta-quita`);
  dice(
    dicha?.texto.startsWith('Laura Medina y Luis Vera llevan aparte a este cliente.') &&
      pregunta?.texto.includes('Sus papeles sólo están aquí'),
    `la que otros llevan aparte lo dice, y antes de quitarla, dónde están sus papeles (${dicha?.texto} ${pregunta?.texto})`,
  );
  await enLasDos(marco, sufijo =>
    conLateral(marco, async () => {
      await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), CAJA);
      await revisa(`quitar la que otros llevan aparte${sufijo}`);
      await foto(`la-llevan-aparte-pregunta${sufijo}`);
    }),
  );
  await clicEn(`${CAJA} .pregunta-quita .boton-texto`);
  await conAuditorias(js, antes);
}

export const lateral = recorrido({ nombre: 'lateral' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto } = marco;
  await conAuditorias(js, [...DEL_DESPACHO, PERDIDA, CON_PENDIENTES[1]!]);
  await panel();
  const renglones = await js(() =>
    [...document.querySelectorAll('#auditorias .auditoria')].map(uno =>
      uno.textContent.replace(/\s+/g, ' ').trim(),
    ),
  );
  dice(
    renglones.filter(uno => uno.includes('Trabaja por detrás')).length === 1 &&
      renglones.some(uno => new RegExp(`${OTRA!.empresa}.*Trabaja por detrás`).test(uno)),
    `la lista marca la que trabaja por detrás, y sólo ésa: ${renglones.join(' | ')}`,
  );
  await enLasDos(marco, sufijo =>
    conLateral(marco, async () => {
      await js(() => document.getElementById('lateral')!.scrollTo(0, 0));
      await revisa(`la barra lateral${sufijo}`);
      await foto(sufijo ? `lateral${sufijo}` : 'm2-lista-detras');
      const rotulo = await js(() => {
        const suyo = document.querySelector('#leyes-lateral > .etiqueta')!;
        suyo.scrollIntoView({ block: 'center' });
        const texto = document.createRange();
        texto.selectNodeContents(suyo);
        return {
          dice: suyo.textContent,
          renglones: texto.getClientRects().length,
          cabe: suyo.scrollWidth <= suyo.clientWidth + 1,
          lateral: document.getElementById('lateral')!.ariaLabel,
        };
      });
      marco.crearDice('config')(
        rotulo.dice === 'Configuración' &&
          rotulo.renglones === 1 &&
          rotulo.cabe &&
          rotulo.lateral === 'Auditorías y configuración',
        `lo que se cambia de la app está en «Configuración», que se lee entero en un renglón${sufijo} (${JSON.stringify(rotulo)})`,
      );
    }),
  );

  for (const [nombre, una] of [
    ['cambio', OTRA!],
    ['cambio2', TERCERA!],
  ] as const) {
    const { empresa, ejercicio } = una;
    const trabajo = senaDe(una);
    await clicEn(`#auditorias [data-trabajo="${trabajo}"]`);
    const saludo = `Hola. Estás en ${empresa}, ejercicio ${ejercicio}`;
    const cambio = await hasta(
      `document.querySelector('#auditorias .actual')?.dataset.trabajo === ${JSON.stringify(trabajo)} &&
        document.querySelector('#saludo').textContent.includes(${JSON.stringify(saludo)})`,
    );
    dice(cambio, `picar otra auditoría pasa a ella: su renglón y su asistente (${empresa})`);
    await panel({ trabajo, empresa, ejercicio });
    await revisa(`otra auditoría: ${empresa}`);
    await foto(nombre);
  }

  const suya = await js(() => {
    const caja = document.querySelector<HTMLElement>('#trabajo-lateral')!;
    for (const uno of caja.querySelectorAll('details')) uno.open = true;
    caja.scrollIntoView({ block: 'start', behavior: 'instant' });
    return [...caja.querySelectorAll('.carpeta-escogida p')].map(uno => uno.textContent).join(' ');
  });
  dice(
    suya === `${TERCERA!.trabajo.split('/').at(-1)} en ejemplo`,
    `la carpeta donde trabaja la abierta dice cómo se llama y dónde está (${suya})`,
  );
  await revisa('la carpeta de trabajo');
  await foto('carpeta-de-trabajo');
  await js(() => document.getElementById('lateral')!.scrollTo(0, 0));

  await marco.parte('otros la llevan aparte', () => laLlevanAparte(marco));

  const PRUEBA = '#auditorias li:has(.chip) .caja-auditoria';
  const dePrueba = await lee(PRUEBA);
  await clicEn(`${PRUEBA} .peligro`);
  const quitarla = await lee(`${PRUEBA} .pregunta-quita`);
  dice(
    dePrueba?.texto.startsWith('De prueba') &&
      dePrueba.botones.join() === 'Quitarla,quita' &&
      quitarla?.texto.startsWith('¿Quitar la empresa de prueba?') &&
      quitarla.botones.map(([texto]) => texto).join() === 'Cancelar,Quitarla',
    `la empresa de prueba lo dice, y “Quitarla”, en rojo bajito, pregunta antes (${quitarla?.texto})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), PRUEBA);
  await revisa('quitar la empresa de prueba');
  await foto('forma2-empresa-de-prueba');
  await clicEn(`${PRUEBA} .pregunta-quita .boton-texto`);

  await clicEn('#auditorias .perdida');
  const perdida = await lee('.caja-auditoria:has(#perdida-quitar)');
  dice(
    perdida?.texto.startsWith(
      'No encuentro su carpeta. Si la moviste, búscala; si ya no la usas, quítala de la lista.',
    ) &&
      JSON.stringify(perdida.botones) ===
        JSON.stringify([
          ['Buscarla…', 'principal'],
          ['Quitar de la lista', 'quita'],
        ]),
    `la que no se encuentra dice qué hacer, y no cambia de auditoría: ${perdida?.texto}`,
  );
  await foto('perdida');
  await clicEn('#perdida-quitar');
  const pregunta = await lee('.caja-auditoria .pregunta-quita');
  dice(
    pregunta?.texto.includes('¿Quitarla de la lista?') &&
      pregunta.texto.includes(
        'Sólo la quita de la lista de esta compu: su carpeta, si existe, no se borra',
      ) &&
      JSON.stringify(pregunta.botones) ===
        JSON.stringify([
          ['Cancelar', ''],
          ['Quitarla de la lista', 'quita'],
        ]),
    `«Quitar de la lista» pregunta antes: sólo la quita de la lista de esta compu y su carpeta no se borra (${pregunta?.texto})`,
  );
  const salidos = await js(() => {
    const caja = document.querySelector('.caja-auditoria .pregunta-quita')!;
    const orilla = caja.getBoundingClientRect();
    return [...caja.querySelectorAll('button')]
      .map(uno => uno.getBoundingClientRect())
      .filter(
        ({ left, right, height }) =>
          left < orilla.left - 0.5 || right > orilla.right + 0.5 || height > 62,
      ).length;
  });
  dice(salidos === 0, `sus botones caben en la barra, sin partirse en tres (${salidos} no)`);
  await revisa('quitar una auditoría de la lista');
  await foto('quitar-pregunta');
  await clicEn('#perdida-si');
  const quitada = await hasta(`!document.querySelector('#auditorias .perdida')`);
  const quedan = await js(() => document.querySelectorAll('#auditorias .auditoria').length);
  dice(quitada && quedan > 1, `quitada, las demás siguen (${quedan})`);
  // Ya cabe su límite, que casi se llena.
  await js(limite => window.pintarLimites(limite), limiteDeEjemplo(86, 42));
  await foto('quitada');

  await clicEn('#nueva-auditoria');
  dice(
    await hasta(`document.querySelector('#vista-alta').checkVisibility() &&
      !document.querySelector('#alta-empresa').value`),
    '“Nueva auditoría” abre el alta, vacía',
  );
  const cancelar = (await lee('#alta-cancelar'))?.texto;
  dice(cancelar === 'Cancelar', `con auditorías, se cancela (${cancelar})`);
  await clicEn('#alta-cancelar');
  dice(
    await hasta(`document.querySelector('#visor').checkVisibility()`),
    'y “Cancelar” regresa a la auditoría abierta',
  );

  await marco.parte('un nombre largo', () => nombreLargo(marco));
  await marco.parte('sin la barra', () => sinLaBarra(marco));
  await marco.parte('el límite', () => elLimite(marco));
});
