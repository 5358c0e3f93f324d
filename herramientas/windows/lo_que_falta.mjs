// Se carga antes que nada en cada Node para Windows: lo que Wine todavía no sabe y Windows sí.
import { Socket } from 'node:net';

// `fetch` lo pide en cada conexión, y con eso Wine no la hace.
Socket.prototype.setKeepAlive = function () {
  return this;
};
