// Una plática larga en un chat que cambia de tamaño: la persona sigue donde leía. Y lo que el asistente
// escribe para sí, que es un paso más y no una respuesta.
import { ACABA, dice, EMPIEZA, resulta, usa } from '../../app/asistente/sesiones/comun/ejemplo.ts';
import type { SessionEvent } from '../../app/asistente/sesiones/comun/eventos.ts';
import { type Corrida, crearDice, type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const SALDOS =
  'Revisé la antigüedad de saldos al 31 de julio. Los saldos de más de 90 días suman lo mismo que la estimación que registró la empresa, y la diferencia contra la balanza es de centavos. ';

const CONCILIACION = `## Conciliación de bancos

Las tres cuentas cuadran con sus estados. Quedan dos partidas en tránsito:

| Cuenta | Según libros | Según banco | Diferencia |
|---|---:|---:|---:|
| Banco Uno 4521 | 184,250.00 | 184,250.00 | 0.00 |
| Banco Dos 0098 | 52,310.40 | 51,110.40 | 1,200.00 |

1. Un cheque del 30 de diciembre:
   - se cobró el 4 de enero;
   - su copia está en el legajo.
2. Una comisión que el banco regresó.`;

const FORMULA = `La diferencia sale así, por si la quieres revisar en tu hoja:

\`\`\`
=SUMAR.SI(Movimientos!C:C, "Banco Dos 0098", Movimientos!F:F)
 - SUMAR.SI(Estado!B:B, ">=" & FECHA(2026, 12, 1), Estado!D:D)
\`\`\`

> El saldo del estado de cuenta es el del 31 de diciembre.`;

const PLATICA = [
  ['¿Cómo van los saldos de clientes?', SALDOS.repeat(4)],
  ['¿Y los bancos?', CONCILIACION],
  ['¿De dónde sale la diferencia?', FORMULA],
  ['¿Y lo demás?', SALDOS.repeat(4)],
  ['Entonces, ¿qué falta?', CONCILIACION],
] as const;

const NORMAL = { ancho: 1280, alto: 840 };
const MAS_CHICA = { ancho: 1100, alto: 680 };

interface Lugar {
  abajo: boolean;
  arriba: number;
  /** El primer mensaje que se ve, y qué parte de él quedó más arriba. */
  i: number;
  parte: number;
  ancho: number;
}

/** Por dónde va la lectura, cuando ya nada se mueve. */
async function dondeVa({ js, espera }: Corrida): Promise<Lugar> {
  const medir = () =>
    js((): Lugar => {
      const { scrollTop, clientHeight, scrollHeight, clientWidth, children } =
        document.getElementById('mensajes')!;
      const hijos = [...(children as HTMLCollectionOf<HTMLElement>)].filter(
        hijo => !hijo.matches('.espacio-final') && hijo.offsetHeight > 0,
      );
      const i = hijos.findIndex(hijo => hijo.offsetTop + hijo.offsetHeight > scrollTop + 1);
      const { offsetTop = 0, offsetHeight = 1 } = hijos[i] ?? {};
      return {
        abajo: scrollHeight - clientHeight - scrollTop <= 4,
        arriba: Math.round(scrollTop),
        i,
        parte: Math.max(0, scrollTop - offsetTop) / offsetHeight,
        ancho: clientWidth,
      };
    });
  let antes = await medir();
  for (;;) {
    // Al cambiar de ancho, los párrafos largos se vuelven a partir un momento después.
    await espera(350);
    const ahora = await medir();
    if (JSON.stringify(ahora) === JSON.stringify(antes)) return ahora;
    antes = ahora;
  }
}

const platicar = ({ js }: Corrida) =>
  js(platica => {
    window.reiniciarChat();
    window.habilitar(true);
    for (const [pregunta, contesta] of platica) {
      window.agregar('tuya', pregunta);
      window.respuesta(contesta);
    }
    document.getElementById('ir-abajo')!.click();
  }, PLATICA);

async function guardaSuLugar(corrida: Corrida): Promise<void> {
  const { js, foto, app } = corrida;
  const revisa = crearDice('lugar');
  const agrandar = (si: boolean) => js(grande => window.agrandarChat(grande), si);
  const mostrar = (si: boolean) => js(seVe => window.mostrarChat(seVe), si);
  const desplazar = (a: string) =>
    js(`document.getElementById('mensajes').scrollTo({
    top: ${a}, behavior: 'instant' })`);
  const mismo = (a: Lugar, b: Lugar, texto: string) =>
    revisa(
      !a.abajo && a.i === b.i && Math.abs(a.parte - b.parte) < 0.03,
      `${texto} (mensaje ${a.i} → ${b.i}, a ${Math.round(a.parte * 100)} % → ${Math.round(b.parte * 100)} % de él)`,
    );

  await platicar(corrida);
  await agrandar(true);
  await desplazar('1e9');
  const grande = await dondeVa(corrida);
  await foto('lugar-grande');
  await agrandar(false);
  const normal = await dondeVa(corrida);
  revisa(
    grande.abajo && normal.abajo && normal.ancho < grande.ancho,
    `con el chat grande y hasta abajo, al regresarlo a su tamaño sigue hasta abajo (${grande.ancho} → ${normal.ancho} px)`,
  );

  const TERCERA = `[...document.querySelectorAll('#mensajes .burbuja.suya')].at(-3)`;
  await desplazar(`${TERCERA}.offsetTop + ${TERCERA}.offsetHeight * 0.4`);
  const leyendo = await dondeVa(corrida);
  await agrandar(true);
  mismo(
    leyendo,
    await dondeVa(corrida),
    'a la mitad de una respuesta, al agrandarlo sigue en ella',
  );
  await agrandar(false);
  mismo(leyendo, await dondeVa(corrida), 'y al regresarlo, también');
  await app.ventana.ponerTamano(MAS_CHICA);
  mismo(leyendo, await dondeVa(corrida), 'con la ventana más chica, también');
  await app.ventana.ponerTamano(NORMAL);
  await app.ventana.ponerZoom(1.4);
  mismo(leyendo, await dondeVa(corrida), 'con zoom, también');
  await app.ventana.ponerZoom(app.letra().factor);
  const antes = await dondeVa(corrida);
  await mostrar(false);
  await foto('chat-escondido');
  await mostrar(true);
  const despues = await dondeVa(corrida);
  revisa(
    antes.i === despues.i && Math.abs(antes.arriba - despues.arriba) <= 2,
    `al ocultar el asistente y volverlo a abrir, sigue donde estaba (${antes.arriba} → ${despues.arriba})`,
  );

  await desplazar('0');
  await mostrar(false);
  await js(() => {
    window.mostrarChat(true);
    window.subirHastaArriba(window.agregar('tuya', 'Haz el papel “Arqueo de caja” del rubro 500.'));
  });
  await dondeVa(corrida);
  const distancia = await js<number>(`Math.round(
    [...document.querySelectorAll('#mensajes .burbuja.tuya')].at(-1).getBoundingClientRect().top
    - document.getElementById('mensajes').getBoundingClientRect().top)`);
  revisa(
    Math.abs(distancia - 16) <= 2,
    `un papel pedido con el asistente oculto: al abrirse, tu mensaje queda arriba (${distancia} px)`,
  );
}

const herramienta = (name: string, input: object) => [usa(name, input), resulta(name)];
const TRABAJANDO: SessionEvent[] = [
  EMPIEZA,
  dice(
    'Do the two things in parallel: fix the ficha right away, and before launching the redactor, locate the withholdings paper.',
  ),
  ...herramienta('mcp__plugin_varemo_reglas__reglas_sistema', { apartado: 'C' }),
  ...herramienta('Glob', { pattern: '**/*etenciones*' }),
  dice('Encontré en el legajo el papel de retenciones de 2025. Reviso sus hojas para el redactor.'),
  ...herramienta('Bash', { description: 'Revisando las hojas del papel de retenciones de 2025' }),
  ...herramienta('Agent', { description: 'Redactor: instructivo de retenciones' }),
  {
    type: 'stream_event',
    event: { type: 'content_block_start', content_block: { type: 'text' } },
  },
];

async function notasEntrePasos(corrida: Corrida): Promise<void> {
  const { js, foto } = corrida;
  const revisa = crearDice('notas');
  const cuenta = (eventos: SessionEvent[]) =>
    js(lista => {
      for (const ev of lista) window.alEventoChat(ev);
    }, eventos);
  const respuestas = `document.querySelectorAll('#mensajes .burbuja.suya:not(#saludo)').length`;
  await js(() => {
    window.reiniciarChat();
    window.habilitar(true);
    document.getElementById('saludo')!.hidden = true;
    window.subirHastaArriba(
      window.agregar('tuya', 'Lanza al redactor del instructivo de retenciones.'),
    );
  });
  await cuenta(TRABAJANDO);
  await corrida.clicEn('.pasos-cabeza');
  const pasos = await js<string[]>(
    `[...document.querySelectorAll('.pasos .paso')].map(paso => paso.textContent)`,
  );
  revisa(
    pasos[0] === 'Planeando lo que sigue' && pasos.length === 6 && (await js(respuestas)) === 0,
    `lo que escribe para sí es un paso más, en español: ${pasos.join(' · ')}`,
  );
  await foto('notas-trabajando');
  await cuenta([
    dice(
      'Lancé al redactor del instructivo de retenciones, con el papel de 2025 del equipo como ejemplo. Te aviso con el resultado.',
    ),
    ACABA,
  ]);
  revisa(await hasta(js, `${respuestas} === 1`), 'y lo que contesta, un mensaje');
  await foto('notas-respuesta');
}

export const lugar: Escena = {
  nombre: 'lugar',
  async tomar(corrida) {
    await enLasDos(corrida, async sufijo => {
      await platicar(corrida);
      await dondeVa(corrida);
      await pantalla(corrida, 'platica-larga', 'Una comisión que el banco regresó.', sufijo);
      await corrida.js(
        `document.querySelector('.bloque-codigo').scrollIntoView({ block: 'center', behavior: 'instant' })`,
      );
      await pantalla(
        corrida,
        'platica-codigo',
        'El saldo del estado de cuenta es el del 31 de diciembre.',
        sufijo,
      );
    });
    await guardaSuLugar(corrida);
    await notasEntrePasos(corrida);
    await corrida.js(() => window.reiniciarChat());
  },
};
