// Se carga antes que nada en cada Node para Windows: lo que Wine todavía no sabe y Windows sí.
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { Socket } from 'node:net';

// `fetch` lo pide en cada conexión, y con eso Wine no la hace.
Socket.prototype.setKeepAlive = function () {
  return this;
};

// Dice que hizo la liga, y no la hace.
fs.symlinkSync = () => {
  globalThis.noHay = 'ligas';
  throw new Error('Wine no sabe hacer ligas.');
};
syncBuiltinESMExports();
