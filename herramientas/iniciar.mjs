// Abre la aplicación:
//   npm start                  con lo que la compu tenga
//   npm start -- --ejemplo     con tres auditorías inventadas y sus propios datos
//   npm start -- --nube        unida a la nube suplente: lo que se escribe en la terminal la hace fallar
//   npm start -- --nube=socio  lo mismo, como otra persona del despacho
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import { createInterface } from 'node:readline';
import { en, terminar } from './comun.mjs';
import { preparar } from './preparar.mjs';

if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY)
  terminar(
    'Aquí no hay pantalla: abre Varemo en una sesión gráfica, o toma una foto con `npm run foto -- nombre`.',
  );

await preparar();
const { construir } = await import('./construir.mjs');
await construir();

/** Abre un suplente y contesta su dirección. `entrada`: lo que se escribe en la terminal es para él. */
function abrirSuplente(orden, entrada) {
  const suyo = spawn(process.execPath, orden, { stdio: [entrada, 'pipe', 'inherit'] });
  process.once('exit', () => suyo.kill());
  return new Promise(listo => {
    const noArranco = () => terminar(`No arrancó un suplente: ${orden[0]}`);
    suyo.once('exit', noArranco);
    createInterface({ input: suyo.stdout }).on('line', renglon => {
      console.log(renglon);
      const hallada = /https?:\/\/\S+/.exec(renglon);
      if (!hallada) return;
      // Al cerrar todo puede acabar antes que la aplicación, que se cierra con calma.
      suyo.off('exit', noArranco);
      listo(hallada[0]);
    });
  });
}

if (process.argv.includes('--ejemplo')) {
  const { auditoriasDeEjemplo } = await import('./ejemplo.mjs');
  process.env.VAREMO_DATOS = auditoriasDeEjemplo();
  // Sin detener a la ventana: las leyes se revisan hasta después.
  const { suplirPaginas } = await import('../dist/programas/leyes.js');
  void suplirPaginas(process.env).then(si => {
    if (si) console.log('Las leyes son de muestra: de aquí no se llega a las páginas oficiales.');
  });
  // El SAT de verdad no conoce a una empresa inventada.
  const sat = [en('dist', 'programas', 'sat.js'), '--datos', en('dist', 'ejemplo', 'e.firma')];
  process.env.VAREMO_SAT_URL ??= await abrirSuplente(sat, 'ignore');
}
const nube = process.argv.find(arg => /^--nube(?:=|$)/.test(arg));
if (nube) {
  const { entorno, orden, quienDe } = await import('./nube.mjs');
  const quien = quienDe(nube);
  const direccion = await abrirSuplente(orden(['--puerto', '0']), 'inherit');
  Object.assign(process.env, entorno(direccion, quien));
}

const { elegirClaude } = await import('../suplentes/claude/elegir.mjs');
console.log(elegirClaude(process.env, en('dist', 'programas', 'claude.js')));
// El suplente trabaja en esta compu: la fila no le detiene sus papeles por falta de internet.
if (process.env.VAREMO_CLAUDE && !process.env.VAREMO_INTERNET_URL) {
  const suyo = createServer((_, respuesta) => respuesta.end()).listen(0, '127.0.0.1');
  await once(suyo, 'listening');
  suyo.unref();
  process.env.VAREMO_INTERNET_URL = `http://127.0.0.1:${suyo.address().port}/`;
}
// En este mismo proceso: un arranque de Node menos antes de la primera ventana.
await import('../dist/programas/main.js');
