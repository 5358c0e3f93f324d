// Las carpetas de una auditoría mientras se copian: si caben, la que espera su turno, la que baja de la nube,
// entrar antes de que acabe y lo que en el panel espera a su copia. Y lo que se dice cuando algo no se copió.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { AVANCE_QUIETO, PANEL } from '../../../photo/ejemplo_panel.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { carpetaPasajera } from '../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../cimientos/nucleo/principal/estado.ts';
import { tarjetaDe } from '../../dudas/tarjetas/principal/leer.ts';
import { foto as deLigas } from '../../fuentes/ligas/principal/ejemplo.ts';
import { avanceVacio } from './comun/avance.ts';
import type { Pesos } from './comun/espacio.ts';
import type { CopiaDeFondo } from './comun/fondo.ts';
import { foto as deCopias } from './principal/ejemplo.ts';

const { trabajo } = PANEL;
const OTRA = comoTrabajo('/ejemplo/Distribuidora del Ejemplo');
const EN_ONEDRIVE = '/Users/prueba/OneDrive - Despacho Ejemplo';
const CARPETAS = {
  trabajo,
  cliente: '/Users/prueba/OneDrive - Comercializadora del Ejemplo/Auditoría 2026',
  equipo: `${EN_ONEDRIVE}/Clientes/Comercializadora del Ejemplo/Equipo 2026`,
  legajo: `${EN_ONEDRIVE}/Legajos/Comercializadora 2025`,
};

const pesa = (archivos: number, bytes: number, libres: number, nube = true) => ({
  pesar: true as const,
  archivos,
  bytes,
  faltan: { archivos, bytes },
  en_la_nube: nube ? { archivos, bytes } : { archivos: 0, bytes: 0 },
  libre: { copia: libres, original: libres, mismo_disco: true },
});
const pesos = (libres: number): Pesos => ({
  equipo: pesa(312, 0.4e9, libres),
  legajo: pesa(40, 0.1e9, libres, false),
  cliente: pesa(1279, 1.9e9, libres),
});
const bien = (archivos: number, no_van: { archivo: string; por: string }[] = []) => ({
  ok: true,
  resultado: { archivos, no_van },
  error: null,
  sinPermiso: false,
  ocupada: false,
});

const copia = (como: Partial<CopiaDeFondo>): CopiaDeFondo => ({
  ...avanceVacio(),
  trabajo,
  rol: 'cliente',
  estado: 'copiando',
  ...como,
});
const VA: Partial<CopiaDeFondo> = {
  total: 1279,
  totalBytes: 1.9e9,
  nube: { archivos: 1279, bytes: 1.9e9 },
  deLaNube: true,
};

const pasa = ({ js }: Marco, ...como: Partial<CopiaDeFondo>[]) =>
  js(suyas => {
    for (const suya of suyas) window.cambioLaCopia(suya);
  }, como.map(copia));
const avanza = ({ js }: Marco, como: Partial<CopiaDeFondo>) =>
  js(va => window.avanzoLaCopia(va), copia({ ...VA, desde: Date.now(), ...como }));

/** Lo que se lee en «Preparando tus carpetas»; de cada fila, sólo lo que se ve. */
const leer = ({ js }: Marco) =>
  js(() => {
    const el = (id: string) => document.getElementById(`preparar-${id}`)!;
    const texto = (uno: HTMLElement | null) =>
      uno?.checkVisibility() ? uno.textContent!.replace(/\s+/g, ' ').trim() : '';
    const fila = (rol: string) => {
      const caja = document.querySelector(`.preparar-fila[data-rol="${rol}"]`)!;
      const de = (cual: string) => texto(caja.querySelector(`.preparar-${cual}`));
      const punto = caja.querySelector('.punto')!;
      return {
        punto: punto.className,
        seMueve: getComputedStyle(punto).animationName !== 'none',
        detalle: de('detalle'),
        peso: de('peso'),
        archivo: de('archivo'),
        falta: de('falta'),
      };
    };
    const notas = [...el('espacio').querySelectorAll<HTMLElement>('.nota')].filter(texto);
    const fuerte = getComputedStyle(document.querySelector('#vista-preparar h2')!).color;
    return {
      orden: [...document.querySelectorAll<HTMLElement>('.preparar-fila')]
        .filter(una => una.checkVisibility())
        .map(una => una.dataset.rol)
        .join(),
      equipo: fila('equipo'),
      legajo: fila('legajo'),
      cliente: fila('cliente'),
      entra: !(el('entrar') as HTMLButtonElement).disabled,
      ya: texto(el('ya')),
      windows: texto(el('windows')),
      espacio: notas.map(texto),
      deUnColor: notas.every(una => getComputedStyle(una).color === fuerte),
      botones: [...el('espacio').querySelectorAll('button')]
        .filter(uno => uno.checkVisibility())
        .map(uno => uno.textContent + (uno.matches('.boton-acento') ? '*' : ''))
        .join(),
      arriba: texto(document.getElementById('aviso-copia-texto')),
      quietos: window.EsperaViva.quietos().join(),
    };
  });

async function siCaben(marco: Marco): Promise<void> {
  const { js, dice, hasta, clicEn, pon, revisa, foto } = marco;
  pon(deCopias, { pesos: pesos(2.6e9), copias: { equipo: bien(312), legajo: bien(40) } });
  await js(datos => void window.preparar(datos), CARPETAS);
  await hasta(`document.getElementById('preparar-espacio-botones').checkVisibility()`);
  const { espacio, botones, deUnColor, ...sin } = await leer(marco);
  dice(
    espacio.length === 3 &&
      espacio[0] ===
        'No alcanza el espacio: estas carpetas ocupan 4.7 GB en tu compu (2.4 GB de la copia y 2.3 GB que la nube baja para copiarla) y sólo te quedan 2.6 GB libres. Libera al menos 2.6 GB y vuelve a revisar.' &&
      espacio[1]!.includes('Papelera') &&
      espacio[2]!.startsWith('Si copias de todos modos y el disco se llena') &&
      botones === 'Copiar de todos modos,Volver a revisar*' &&
      deUnColor,
    `si no caben, dice cuánto falta, cómo liberarlo y qué pasa si no (${espacio.join(' ')} ${botones}${deUnColor ? '' : ', en gris'})`,
  );
  dice(
    sin.orden === 'equipo,legajo,cliente' &&
      sin.cliente.peso === '1,279 archivos · 1.9 GB · todo en la nube' &&
      sin.equipo.peso === '312 archivos · 400 MB · todo en la nube' &&
      sin.legajo.peso === '40 archivos · 100 MB' &&
      sin.equipo.detalle === 'En espera' &&
      !sin.entra,
    `y no copia nada hasta que la persona decida (${JSON.stringify([sin.equipo, sin.legajo, sin.cliente])})`,
  );
  dice(
    sin.windows ===
      'Si Windows avisa “Descargas automáticas de archivos”: no piques “Cancelar descarga”. Es Varemo, copiando tu carpeta.',
    `lo que va a preguntar Windows se dice desde antes (${sin.windows})`,
  );
  await enLasDos(marco, async sufijo => {
    await js(() => {
      document.getElementById('vista-preparar')!.scrollTo(0, 0);
      document.getElementById('preparar-otra-vez')!.click();
    });
    // Al volver a medir, lo que hay que decidir queda a la vista, arriba del pie.
    await hasta(`(() => {
      const orilla = (cual, lado) => document.querySelector(cual).getBoundingClientRect()[lado];
      return orilla('#preparar-otra-vez', 'bottom') <= orilla('#vista-preparar .vista-pie', 'top') &&
        document.querySelector('[data-rol="equipo"] .preparar-detalle').textContent === 'En espera';
    })()`);
    await revisa(`Preparando tus carpetas, sin espacio${sufijo}`);
    await foto(`unirse14-espacio-falta${sufijo}`);
  });

  pon(deCopias, { pesos: pesos(212e9) });
  await clicEn('#preparar-otra-vez');
  await hasta(`!document.getElementById('preparar-entrar').disabled`);
  await pasa(marco, { trabajo: OTRA, hechos: 80, total: 412 }, { estado: 'en_fila' });
  const enFila = await leer(marco);
  dice(
    enFila.cliente.detalle === 'En fila: antes termina de copiarse la de otra auditoría.' &&
      enFila.cliente.seMueve &&
      enFila.entra,
    `la del cliente espera su turno, y ya se puede entrar (${JSON.stringify(enFila.cliente)})`,
  );
  await revisa('Preparando tus carpetas, con la del cliente esperando su turno');
  await foto('unirse14-copia-en-fila');
  await pasa(marco, { trabajo: OTRA, estado: 'lista', ...bien(412) }, {});
  const { cliente } = await leer(marco);
  dice(cliente.detalle === 'Copiando…', `cuando le toca, lo dice (${cliente.detalle})`);
}

async function deLaNube(marco: Marco): Promise<void> {
  const { dice, aireTres, foto } = marco;
  const enero = 'Bancos/2026/Estado de cuenta de enero.pdf';
  await avanza(marco, { archivo: enero, tamano: 12.4e6 });
  const baja = await leer(marco);
  dice(
    baja.espacio.join() ===
      'Espacio: estas carpetas ocupan 4.7 GB en tu compu y te quedan 212 GB libres.' &&
      baja.botones === '' &&
      baja.equipo.punto === 'punto si' &&
      baja.equipo.detalle === '312 archivos copiados: no falta ninguno.' &&
      baja.legajo.detalle.startsWith('40 papeles') &&
      baja.ya ===
        'Ya puedes entrar. La carpeta del cliente se sigue copiando: lo que la necesite arranca solo al terminar.',
    `con espacio, copia lo que pesa menos y deja entrar (${baja.espacio.join()} ${baja.ya})`,
  );
  dice(
    baja.cliente.detalle === 'Copiando: 0 de 1,279 archivos (0 MB de 1.9 GB)' &&
      baja.cliente.archivo === 'OneDrive está bajando Estado de cuenta de enero.pdf · 12 MB' &&
      baja.cliente.peso === '' &&
      baja.cliente.falta === 'Faltan 1,279 archivos (1.9 GB)' &&
      baja.cliente.seMueve &&
      baja.quietos === '',
    `de la del cliente, qué archivo baja de la nube y cuánto falta (${JSON.stringify(baja.cliente)} ${baja.quietos})`,
  );
  const renta = { archivo: 'Contratos/Contrato de arrendamiento.pdf', tamano: 48e6, leido: 21e6 };
  await avanza(marco, { ...renta, hechos: 640, bytes: 0.9e9 });
  const va = await leer(marco);
  dice(
    va.cliente.detalle === 'Copiando: 640 de 1,279 archivos (921 MB de 1.9 GB)' &&
      va.cliente.archivo ===
        'OneDrive está bajando Contrato de arrendamiento.pdf · 48 MB · va en 21 MB' &&
      // Una compu ocupada ya pudo ver a qué paso va.
      /^Faltan 639 archivos \(979 MB\)( · .* a este paso)?$/.test(va.cliente.falta) &&
      va.arriba === 'Copiando la carpeta del cliente: 640 de 1,279',
    `de uno grande, por dónde va; arriba se lee lo mismo (${JSON.stringify(va.cliente)} ${va.arriba})`,
  );
  await aireTres('Preparando tus carpetas, con la del cliente bajando de la nube');
  await foto('unirse14-copia-nube');
}

/** Mientras se copian hay tiempo de entrar al OneDrive del despacho. */
async function conectar(marco: Marco): Promise<void> {
  const { js, dice, hasta, clicEn, lee, revisa, foto } = marco;
  const CAJA = '#preparar-conectar';
  const aLaVista = () =>
    js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), CAJA);
  await aLaVista();
  const falta = await lee(CAJA);
  dice(
    falta?.texto.startsWith('Mientras se copian, conecta el OneDrive del despacho') &&
      falta.texto.includes('saldrán sólo en texto') &&
      JSON.stringify(falta.botones) === '[["Conectar ahora","principal"]]',
    `mientras, se puede conectar el OneDrive del despacho (${JSON.stringify(falta)})`,
  );
  await revisa('Preparando tus carpetas, con «Conectar ahora»');
  await foto('unirse14-preparar-conectar');
  await clicEn(`${CAJA} button`);
  await hasta(`document.querySelector('${CAJA} .codigo-grande')`);
  await aLaVista();
  const codigo = await lee(CAJA);
  dice(
    codigo?.texto.includes('escribe este código y entra con tu cuenta del despacho') &&
      codigo.botones.map(([texto]) => texto).join() === 'Copiar el código,Abrir la página',
    `con los mismos pasos que en «Tu cuenta» (${codigo?.texto})`,
  );
  await foto('unirse14-preparar-conectar-codigo');
  await js(() => window.acaboLaConexion(null));
  const ya = await lee(CAJA);
  dice(
    ya?.texto.includes('Listo: OneDrive conectado, sólo lectura.') && ya.botones.length === 0,
    `y al acabar lo dice (${ya?.texto})`,
  );
}

const aviso = `document.getElementById('aviso-copia')`;
const globo = `document.getElementById('globo')`;

/** Ya adentro: lo que necesita esa carpeta espera a su copia, y lo demás no. */
async function enElPanel(marco: Marco): Promise<void> {
  const { js, dice, hasta, clicEn, lee, panel, picar, revisa, foto } = marco;
  const una = {
    id: 'Q14U',
    estado: 'abierta',
    t: new Date().toISOString(),
    tipo: 'si_no',
    titulo: 'Carta de encargo',
    pregunta: '¿Ya firmó el cliente la carta de encargo?',
    recomendacion: 'Sí: la carta firmada va antes de empezar el trabajo.',
    evidencia: 'En la carpeta del equipo todavía no está la carta firmada.',
    fundamento: 'NIA 210, párrafo 10.',
  };
  const como = { avance: AVANCE_QUIETO, preguntas: [tarjetaDe(una)] };
  await clicEn('#preparar-entrar');
  await panel({ ...como, copiaInicial: { trabajo, rol: 'cliente', estado: 'copiando' } });
  const REVISAR = '#revisar-nuevo';
  const ESPERA = 'Espera la copia de la carpeta del cliente: va en 640 de 1,279';
  await hasta(`document.querySelector('${REVISAR}').title === '${ESPERA}'`);
  const { apagado, titulo, arriba, gira, contesta } = await js(revisar => {
    const boton = document.querySelector<HTMLButtonElement>(revisar)!;
    const pastilla = document.getElementById('aviso-copia')!;
    return {
      apagado: boton.ariaDisabled === 'true',
      titulo: boton.title,
      arriba: pastilla.checkVisibility() ? pastilla.textContent!.trim() : '',
      gira: getComputedStyle(pastilla.querySelector('.abriendo-circulo')!).animationName !== 'none',
      contesta: [...document.querySelectorAll('[data-id="Q14U"] .pregunta-botones button')].filter(
        uno => uno.ariaDisabled !== 'true',
      ).length,
    };
  }, REVISAR);
  dice(
    apagado &&
      titulo === ESPERA &&
      arriba === 'Copiando la carpeta del cliente: 640 de 1,279' &&
      gira,
    `adentro, la copia se ve arriba y lo que la necesita dice que la espera (${arriba} | ${titulo})`,
  );
  dice(contesta >= 2, `lo que no la necesita sigue igual: una pregunta se contesta (${contesta})`);
  await revisa('el panel, con la carpeta del cliente copiándose de fondo');
  await foto('unirse14-panel-copiando');

  await clicEn(REVISAR);
  const pide = await lee('#globo');
  dice(
    pide?.texto.includes(ESPERA) &&
      pide.texto.includes('arranca solo en cuanto termine la copia') &&
      JSON.stringify(pide.botones) ===
        '[["Ahora no",""],["Hacerlo al terminar la copia","principal"]]',
    `se puede dejar pedido (${JSON.stringify(pide)})`,
  );
  await revisa('el globo de lo que espera la copia');
  await foto('unirse14-espera-globo');
  await clicEn('#globo .boton-acento');
  const pedido = await lee('#globo');
  const mandados = () => js<string[]>(`mandadosEnFoto.map(uno => uno.texto ?? '')`);
  dice(
    pedido?.texto.includes('En fila: arranca solo en cuanto termine la copia') &&
      JSON.stringify(pedido.botones) === '[["Quitar de la fila","quita"]]' &&
      (await mandados()).length === 0,
    `queda en fila, y se puede quitar (${JSON.stringify(pedido)})`,
  );
  await clicEn(REVISAR);
  await hasta(`!${globo}.checkVisibility()`);

  await picar(aviso);
  await hasta(`${globo}.checkVisibility()`);
  await foto('copia-en-curso');
  await picar(aviso);

  await panel(como);
  await pasa(marco, { estado: 'lista', ...bien(1279) });
  await hasta('window.mandadosEnFoto.length > 0');
  const salio = await mandados();
  dice(
    salio.length === 1 &&
      salio[0]!.includes('Revisa lo nuevo') &&
      (await js(`!${aviso}.checkVisibility()`)),
    `al terminar la copia arranca solo (${salio.join(' | ').slice(0, 80)})`,
  );
}

/** Lo que no se copió se dice en su renglón; lo que se cortó, arriba. */
async function conFallas(marco: Marco): Promise<void> {
  const { js, hasta, picar, pon, revisa, foto } = marco;
  const por = 'su nombre no se puede usar en esta compu';
  const error = 'se llenó el disco. Libera espacio y vuelve a copiar.';
  pon(deCopias, {
    copias: {
      equipo: bien(84, [{ archivo: 'Balanza: final.xlsx', por }]),
      legajo: { ...bien(0), ok: false, error },
    },
  });
  await js(datos => void window.preparar(datos), CARPETAS);
  await hasta(`!document.getElementById('preparar-entrar').disabled`);
  await revisa('Preparando tus carpetas, con lo que no se copió');
  await foto('preparar');
  await pasa(marco, { estado: 'fallo', error: 'Se llenó el disco.' });
  await picar(aviso);
  await hasta(`${globo}.checkVisibility()`);
  await revisa('la copia que no terminó');
  await foto('copia-fallo');
}

export const copias = recorrido({ nombre: 'copias', etiqueta: 'unirse14' }, async marco => {
  const { js, hasta, parte, pon } = marco;
  // El alta dijo que a esta compu le falta entrar al OneDrive del despacho.
  pon(deLigas, { estado: { aplicacion: 'ejemplo', directorio: 'ejemplo', conectado: false } });
  const equipo = join(carpetaPasajera(), 'OneDrive - Despacho Ejemplo');
  mkdirSync(equipo);
  await js(suya => window.abrirAltaCon({ equipo: suya }), equipo);
  await hasta(`document.querySelector('#alta .conectar-onedrive')`);
  await parte('si caben', () => siCaben(marco));
  await parte('de la nube', () => deLaNube(marco));
  await parte('conectar', () => conectar(marco));
  await parte('en el panel', () => enElPanel(marco));
  await parte('lo que falla', () => conFallas(marco));
});
