// La barra lateral: las auditorías de esta compu, pasar de una a otra, quitar la que no se encuentra, empezar
// una nueva y el límite de Claude.
import { comoTrabajo } from '../../app/cimientos/nucleo/principal/estado.ts';
import type { LimitsView } from '../../app/fila/turnos/comun/registros.ts';
import { foto as deEjemplo } from '../../app/fila/turnos/principal/ejemplo.ts';
import { CON_PENDIENTES, conAuditorias, DEL_DESPACHO } from '../ejemplos.ts';
import { conLateral } from '../escena.ts';
import { enLasDos, recorrido } from '../marco.ts';

const CASI_LLENO: LimitsView = {
  ...deEjemplo.limites!,
  semana: { pct: 85, renueva: 'el 7 de octubre a las 6 p. m.' },
  ritmo: 'A este ritmo, tus 5 horas no se llenan antes de renovarse: se renuevan hoy a las 2 p. m.',
};
const [, OTRA, TERCERA] = DEL_DESPACHO;
const PERDIDA = {
  ...CON_PENDIENTES[0]!,
  empresa: 'Hotelera Muestra',
  trabajo: comoTrabajo('/ejemplo/Hotelera Muestra'),
};

export const lateral = recorrido({ nombre: 'lateral' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto } = marco;
  await conAuditorias(js, [...DEL_DESPACHO, PERDIDA, CON_PENDIENTES[1]!]);
  await panel();
  await enLasDos(marco, sufijo =>
    conLateral(marco, async () => {
      await js(() => document.getElementById('lateral')!.scrollTo(0, 0));
      await revisa(`la barra lateral${sufijo}`);
      await foto(`lateral${sufijo}`);
    }),
  );

  for (const [nombre, { trabajo, empresa, ejercicio }] of [
    ['cambio', OTRA!],
    ['cambio2', TERCERA!],
  ] as const) {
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
  await revisa('quitar una auditoría de la lista');
  await foto('quitar-pregunta');
  await clicEn('#perdida-si');
  const quitada = await hasta(`!document.querySelector('#auditorias .perdida')`);
  const quedan = await js(() => document.querySelectorAll('#auditorias .auditoria').length);
  dice(quitada && quedan > 1, `quitada, las demás siguen (${quedan})`);
  await foto('quitada');

  await clicEn('#nueva-auditoria');
  dice(
    await hasta(`document.querySelector('#vista-alta').checkVisibility() &&
      !document.querySelector('#alta-empresa').value`),
    '“Nueva auditoría” abre el alta, vacía',
  );
  await clicEn('#alta-cancelar');
  dice(
    await hasta(`document.querySelector('#visor').checkVisibility()`),
    'y “Cancelar” regresa a la auditoría abierta',
  );

  // Con la barra escondida, lo casi lleno se dice arriba; picarlo la regresa.
  await js(limite => window.pintarLimites(limite), CASI_LLENO);
  await clicEn('#ver-lateral');
  const aviso = await lee('#aviso-limite');
  dice(aviso?.seVe && aviso.texto.includes('85 %'), `casi lleno, el límite avisa: ${aviso?.texto}`);
  await revisa('el aviso del límite');
  await foto('limite-aviso');
  await clicEn('#aviso-limite');
  await clicEn('#limites-boton');
  await js(() => document.getElementById('limites-lateral')!.scrollIntoView());
  const abierto = await lee('#limites-lateral');
  dice(
    abierto?.seVe && abierto.texto.includes(CASI_LLENO.ritmo!),
    'y abierto, cuánto va y a qué ritmo',
  );
  await revisa('el límite de Claude, abierto');
  await foto('limite-abierto');
});
