#!/usr/bin/env node
// El suplente de Claude Code: habla su línea de comandos y sus renglones, con respuestas propias.
// Sirve para desarrollar y probar la aplicación en una compu que no lo tiene.
import { desconocida, leerArgumentos } from './argumentos.ts';
import { ponerAjustes } from './caja.ts';
import { conversar } from './conversacion.ts';
import { comandoCorto, decirUso, decirVersion, hayCuenta, versionDeHoy } from './cuenta.ts';
import { finDelTurno, limites, mensaje } from './eventos.ts';
import { rendirse } from './fallas.ts';

// Quien lo escuchaba ya no está.
process.stdout.on('error', () => process.exit(1));

const argumentos = leerArgumentos(process.argv.slice(2));
const { sueltos, opciones } = argumentos;
const pedido = opciones.get('-p')?.[0];

const noConoce = desconocida(argumentos, versionDeHoy());

if (opciones.has('--version')) decirVersion();
else if (noConoce) {
  console.error(`error: unknown option '${noConoce}'`);
  process.exitCode = 1;
} else if (pedido !== undefined && !hayCuenta()) {
  rendirse('cuenta');
  process.exitCode = 1;
} else if (pedido === '/usage') decirUso();
else if (pedido !== undefined) {
  mensaje([{ type: 'text', text: 'ok' }]);
  limites();
  finDelTurno('ok');
} else if (opciones.has('-p')) {
  ponerAjustes(argumentos);
  conversar(argumentos);
} else process.exit((await comandoCorto(sueltos)) ?? 2);
