// Cambiarle el nombre a la auditoría abierta: lo que avisa, lo que no deja, lo que espera; y cuando lo cambió
// otra compu de su equipo.

import { conAuditorias, DEL_DESPACHO } from '../../../photo/ejemplos.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaLista } from './principal/ejemplo.ts';

const ANTES = 'Empresa Prueba';
const AHORA = `${ANTES}, S.A. de C.V.`;

/** La hoja abierta, como se lee. */
const laHoja = ({ js }: Marco) =>
  js(() => {
    const el = (id: string) => document.getElementById(`renombrar-${id}`)!;
    const visto = (id: string) => (el(id).checkVisibility() ? el(id).textContent!.trim() : '');
    const campo = el('nombre') as HTMLInputElement;
    return {
      titulo: visto('titulo'),
      texto: visto('texto'),
      campo: campo.checkVisibility() ? campo.value : null,
      apagado: campo.disabled,
      mensaje: visto('mensaje'),
      rojo: el('mensaje').classList.contains('es-error'),
      botones: [...document.querySelectorAll<HTMLButtonElement>('#renombrar .hoja-pie button')]
        .filter(uno => uno.checkVisibility() && !uno.disabled)
        .map(uno => uno.textContent!.trim() + (uno.matches('.boton-acento') ? '*' : ''))
        .join(),
    };
  });

async function abrir(marco: Marco, nombre: string): Promise<void> {
  await marco.clicEn('#cambiar-nombre');
  await marco.hasta(`document.getElementById('renombrar').checkVisibility()`);
  await escribir(marco, nombre);
}

const escribir = ({ js }: Marco, nombre: string) =>
  js(dicho => {
    const campo = document.getElementById('renombrar-nombre') as HTMLInputElement;
    campo.value = dicho;
    campo.dispatchEvent(new Event('input'));
  }, nombre);

async function cambiar(marco: Marco): Promise<void> {
  const { js, dice, hasta, clicEn, pon, revisa, foto } = marco;
  const boton = await js(() => {
    const [suyo, sub] = ['#cambiar-nombre', '#visor-sub'].map(
      cual => document.querySelector<HTMLElement>(cual)!,
    );
    const [a, b] = [suyo!, sub!].map(uno => uno.getBoundingClientRect());
    const como = getComputedStyle(suyo!);
    const letra = (uno: Element) => Number.parseFloat(getComputedStyle(uno).fontSize);
    return {
      desnivel: Math.round(Math.abs(a!.top + a!.height / 2 - b!.top - b!.height / 2)),
      letras: [letra(suyo!), letra(sub!)] as const,
      solo: [como.borderTopWidth, como.backgroundColor, como.boxShadow].join(' '),
      icono: suyo!.querySelector<SVGElement>('svg.icono')?.dataset.icono,
    };
  });
  dice(
    boton.desnivel <= 4 &&
      boton.letras[0] < boton.letras[1] &&
      boton.solo === '0px rgba(0, 0, 0, 0) none' &&
      boton.icono,
    `“Cambiar el nombre”, discreto junto al año: más chico, con su símbolo y sin caja (${JSON.stringify(boton)})`,
  );
  await revisa('el panel, con «Cambiar el nombre»');
  await foto('p-visor-nombre');

  await abrir(marco, AHORA);
  const hoja = await laHoja(marco);
  dice(
    hoja.titulo === 'Cambiar el nombre' &&
      hoja.texto ===
        'Cambia sólo el nombre que se ve. Sus años, sus papeles y su trabajo se quedan igual.' &&
      hoja.campo === AHORA &&
      !hoja.mensaje &&
      hoja.botones === 'Cancelar,Cambiar*',
    `la hoja dice qué cambia y qué se queda igual (${JSON.stringify(hoja)})`,
  );
  await revisa('cambiar el nombre');
  await foto('p-renombrar');

  await escribir(marco, 'Comercial Muestra, S.A.');
  const parecida = await laHoja(marco);
  dice(
    parecida.mensaje ===
      'Ojo: ya hay otra con un nombre casi igual, “Comercial Muestra” 2025. Si es la misma empresa, no le cambies el nombre a ésta: ábrela.' &&
      !parecida.rojo &&
      parecida.botones === 'Cancelar,Cambiar*',
    `con el nombre de otra, avisa sin detener nada (${parecida.mensaje})`,
  );
  await foto('p-renombrar-parecida');
  await escribir(marco, 'Empresa '.repeat(30));
  const malo = await laHoja(marco);
  dice(
    malo.rojo && malo.mensaje === 'El nombre no puede pasar de 200 letras.',
    `uno que no se puede, en rojo (${malo.mensaje})`,
  );

  for (const [ocupada, dicho, nombre] of [
    ['asistente', 'El asistente está trabajando en esta auditoría', 'p-renombrar-espera'],
    ['papel', 'En esta auditoría corre “Revisión de bancos”', 'p-renombrar-espera-papel'],
  ] as const) {
    pon(deLaLista, { ocupada });
    await escribir(marco, AHORA);
    await clicEn('#renombrar-cambiar');
    await hasta(`document.getElementById('renombrar-nombre').disabled`);
    const espera = await laHoja(marco);
    dice(
      espera.titulo === 'Esperando a que termine' &&
        espera.texto.startsWith(`${dicho}. El nombre se cambia solo en cuanto termine`) &&
        espera.botones === 'Cancelar',
      `mientras se trabaja en ella, espera y lo cambia sola (${espera.texto})`,
    );
    await revisa(`cambiar el nombre, esperando: ${ocupada}`);
    await foto(nombre);
    await clicEn('#renombrar-cancelar');
    await abrir(marco, AHORA);
  }
  pon(deLaLista, { ocupada: null });
  await clicEn('#renombrar-cambiar');
  await hasta(`document.getElementById('renombrar-titulo').textContent === 'Listo'`);
  await marco.panel({ empresa: AHORA });
  const lista = await laHoja(marco);
  dice(
    lista.texto ===
      `Ahora se llama “${AHORA}”. Sus años y su trabajo siguen igual, y tu equipo lo ve en unos minutos.` &&
      lista.botones === 'Entendido*',
    `ya cambiado, dice cómo se llama (${lista.texto})`,
  );
  await foto('p-renombrar-listo');
  await clicEn('#renombrar-cambiar');
  dice(
    await hasta(`!document.getElementById('renombrar').checkVisibility()`),
    '«Entendido» cierra la hoja',
  );
}

async function desdeOtra(marco: Marco): Promise<void> {
  const { js, dice, lee, clicEn, revisa, foto } = marco;
  await js(suyo => window.cambioElNombre(suyo), { de: 'Laura Medina', ahora: AHORA });
  const aviso = await lee('#aviso-nombre');
  dice(
    aviso?.texto.startsWith(
      `Laura Medina le cambió el nombre a esta auditoría: ahora es “${AHORA}”.`,
    ),
    `el cambio que hizo otra compu se dice una vez (${aviso?.texto})`,
  );
  await js(() => document.getElementById('aviso-nombre')!.scrollIntoView({ block: 'center' }));
  await revisa('el aviso de un cambio de nombre');
  await foto('p-aviso-nombre');
  await clicEn('#aviso-nombre button');
  dice(!(await lee('#aviso-nombre'))?.seVe, '«Entendido» lo quita');
}

export const renombrar = recorrido({ nombre: 'renombrar', etiqueta: 'p' }, async marco => {
  const [esta, otra] = DEL_DESPACHO;
  await conAuditorias(marco.js, [
    { ...esta!, empresa: ANTES },
    { ...otra!, ejercicio: '2025', ejercicios: ['2025'], trabajando: false },
  ]);
  await marco.panel({ empresa: ANTES });
  await marco.parte('cambiar el nombre', () => cambiar(marco));
  await marco.parte('el cambio de otra compu', () => desdeOtra(marco));
});
