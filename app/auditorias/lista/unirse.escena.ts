// Sumarse a la auditoría que el equipo ya lleva en la carpeta que se escogió: el alta la reconoce, se llena con ella
// y, al prepararla, trae lo que ya decidieron.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { carpetaPasajera } from '../../cimientos/nucleo/principal/archivos.ts';
import type { Trabajo } from '../../cimientos/puente/comun/tabla.ts';
import { avanceVacio } from '../copias/comun/avance.ts';
import { foto as deCopias } from '../copias/principal/ejemplo.ts';
import { foto as deLaLista } from './principal/ejemplo.ts';

const EMPRESA = 'Distribuidora Ejemplo';
const LAURA = 'Laura Medina';
const copiada = (archivos: number) => ({
  ok: true,
  resultado: { archivos },
  error: null,
  sinPermiso: false,
  ocupada: false,
});

const laAbierta = ({ js }: Marco) =>
  js('varemo.auditoria().then(({ trabajo }) => trabajo)') as Promise<Trabajo>;

/** La copia de lo que reúne el equipo se queda a la mitad hasta que la escena la acaba. */
function alCopiar(marco: Marco) {
  const { js, pon, hasta, lee } = marco;
  let acabar = () => {};
  const equipo = new Promise<ReturnType<typeof copiada>>(listo => {
    acabar = () => listo(copiada(38));
  });
  pon(deCopias, { copias: { equipo, legajo: copiada(12), cliente: copiada(38) } });
  const DETALLE = '.preparar-fila[data-rol="equipo"] .preparar-detalle';
  return {
    acabar,
    async en(hechos: number, bytes: number) {
      await hasta(`document.querySelector('${DETALLE}').textContent === 'Copiando…'`);
      await js(va => window.avanzoLaCopia(va), {
        ...avanceVacio(),
        rol: 'equipo' as const,
        trabajo: await laAbierta(marco),
        desde: Date.now(),
        hechos,
        total: 1350,
        bytes,
        totalBytes: 1_288_490_188,
      });
      return (await lee(DETALLE))?.texto ?? '';
    },
  };
}

export const unirse = recorrido({ nombre: 'unirse', sinAuditoria: true }, async marco => {
  const { js, pon, dice, clicEn, hasta, lee, revisa, foto } = marco;
  const casa = carpetaPasajera();
  const carpeta = (...partes: string[]) => {
    const ruta = join(casa, ...partes);
    mkdirSync(ruta, { recursive: true });
    return ruta;
  };
  const deNube = (cual: string) => carpeta('OneDrive-Despacho', 'Clientes', EMPRESA, cual);
  const carpetas = { cliente: deNube('Cliente 2026'), legajo: deNube('Legajo 2025') };
  const equipo = deNube('Equipo 2026');
  pon(deLaLista, {
    lleva: [
      {
        empresa: EMPRESA,
        ejercicio: '2026',
        personas: [LAURA],
        carpetas,
        preparada: true,
        visitas: true,
        hechos: 2,
      },
    ],
  });
  const CAJA = '#alta-lleva';
  const botones = async () => (await lee(CAJA))?.botones.map(([texto]) => texto) ?? [];

  await js(datos => window.abrirAltaCon(datos), {
    base: carpeta('Varemo'),
    equipo,
  });
  await hasta(`document.querySelector('${CAJA}').checkVisibility()`);
  const lleva = await lee(CAJA);
  const chips = await js(
    cual => [...document.querySelectorAll(`${cual} .chip`)].map(uno => uno.textContent).join(),
    CAJA,
  );
  dice(
    lleva?.texto.startsWith('Tu equipo ya lleva esta auditoría') &&
      lleva.texto.includes(`${EMPRESA} 2026: la lleva ${LAURA}`) &&
      lleva.texto.includes('sin volver a decidir las visitas ni el periodo') &&
      chips === 'Ya preparada,Visitas decididas,2 papeles hechos' &&
      (await botones()).includes('Unirme'),
    `al escoger su carpeta del equipo, el alta dice quién ya lleva esa auditoría y en qué va (${lleva?.texto})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), CAJA);
  await revisa('el alta, tu equipo ya la lleva');
  await foto('alta-equipo-lleva');

  await clicEn(`${CAJA} .boton-acento`);
  await hasta(`document.querySelector('${CAJA}').textContent.includes('Te unes')`);
  const unida = await lee(CAJA);
  const manda = await js(() => window.formularioDelAlta());
  dice(
    manda.empresa === EMPRESA &&
      manda.ejercicio === '2026' &&
      manda.cliente === carpetas.cliente &&
      manda.legajo === carpetas.legajo,
    `«Unirme» la llena igual, con sus carpetas en esta compu (${manda.empresa} ${manda.ejercicio})`,
  );
  dice(
    unida?.texto.startsWith('Te unes a la auditoría de tu equipo') &&
      unida.texto.includes('no lo vuelves a decidir') &&
      !(await botones()).includes('Unirme'),
    `y dice que se une a ella (${unida?.texto})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), CAJA);
  await foto('alta-equipo-unida');

  const copiando = alCopiar(marco);
  await hasta(`/^Todo listo/.test(document.querySelector('#alta-estado').textContent)`);
  await clicEn('#alta-continuar');
  const va = await copiando.en(120, 471_859_200);
  const explica = await js(
    () => document.querySelector('#vista-preparar .como-funciona')!.textContent!,
  );
  dice(
    va === 'Copiando: 120 de 1,350 archivos (472 MB de 1.3 GB)' &&
      /^Puede tardar un rato.*no salgas de Varemo/.test(
        (await lee('#preparar-tarda'))?.texto ?? '',
      ) &&
      explica.includes('OneDrive baja de la nube cada archivo') &&
      explica.includes('sigue donde se quedó'),
    `mientras copia, por dónde va, que puede tardar y que no se salga (${va})`,
  );
  copiando.acabar();
  await hasta(`!document.querySelector('#preparar-entrar').disabled`);
  const comun = await lee('.preparar-fila[data-rol="comun"]');
  dice(
    comun?.seVe &&
      comun.texto.includes(`Traje de ${LAURA}: `) &&
      comun.texto.includes('las visitas y su periodo'),
    `al prepararla, trae lo que su equipo ya decidió (${comun?.texto})`,
  );
  await revisa('preparando tus carpetas, con lo del equipo');
  await foto('preparar-equipo');

  const otraVez = alCopiar(marco);
  const trabajo = await laAbierta(marco);
  await js(datos => void window.preparar(datos, true), { trabajo, equipo, ...carpetas });
  const sigue = await otraVez.en(840, 805_306_368);
  const retoma = await lee('#preparar-retoma');
  dice(
    sigue.startsWith('Copiando: 840 de 1,350 archivos') &&
      retoma?.seVe &&
      retoma.texto.startsWith('Seguimos donde se quedó') &&
      retoma.texto.includes('no se vuelve a bajar'),
    `la que se cortó sigue donde iba, y lo dice (${retoma?.texto} ${sigue})`,
  );
  await revisa('preparando tus carpetas, seguimos donde se quedó');
  await foto('m-preparar-retoma');
  otraVez.acabar();
  await js('varemo.carpeta().then(suya => varemo.quitarAuditoria(suya)).then(() => null)');
});
