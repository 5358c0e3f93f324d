// Las fallas que la nube suplente sabe tener. Se escogen al abrirla o escribiendo su nombre mientras
// corre.
import type { IncomingMessage, ServerResponse } from 'node:http';

export const FALLAS = {
  bien: 'contesta como debe',
  'lenta 3000': 'tarda esos milisegundos en contestar',
  cortada: 'hace lo que se le pide y se corta a media respuesta',
  problema: 'contesta 500',
  muchos: 'ya recibió muchos hoy: contesta 429',
  vencida: 'ya no acepta el acceso, sin decir por qué',
  quitada: 'dice que el acceso se quitó',
  rara: 'contesta algo que no es JSON',
  alterada: 'los archivos que manda llegan distintos',
  'desviada https://otra.example': 'manda a otra dirección',
  'codigo-vencido': 'Microsoft ya no acepta el código ni el permiso del OneDrive del despacho',
  'sin-publicos': 'a la aplicación de Microsoft le falta “Allow public client flows”',
  'sin-nube': 'la nube no contesta, aunque haya internet',
  'sin-internet': 'no contesta nada',
} as const;

export const esFalla = (texto: string): boolean =>
  Object.keys(FALLAS).some(una => una.split(' ')[0] === texto.split(' ')[0]);

/** Contesta con la falla; true si ya no hay nada más que contestar. */
export async function fallar(
  falla: string,
  pedido: IncomingMessage,
  respuesta: ServerResponse,
): Promise<boolean> {
  const [cual, valor = ''] = falla.split(' ');
  const contestar = (codigo: number, texto: string, mas = {}) => {
    respuesta.writeHead(codigo, { 'Content-Type': 'application/json', ...mas }).end(texto);
    return true;
  };
  const hoy = new Date().toISOString().slice(0, 10);
  switch (cual) {
    case 'sin-internet':
      pedido.socket.destroy();
      return true;
    case 'sin-nube':
      if (pedido.url === '/internet') return false;
      pedido.socket.destroy();
      return true;
  }
  if (!pedido.url?.startsWith('/v1/')) return false;
  switch (cual) {
    case 'lenta':
      await new Promise(seguir => setTimeout(seguir, Number(valor) || 3000));
      return false;
    case 'problema':
      return contestar(500, '{}');
    case 'muchos':
      return contestar(429, '{}');
    case 'vencida':
      return contestar(401, '{}');
    case 'quitada':
      return contestar(401, JSON.stringify({ error: `Se quitó tu acceso el ${hoy}.` }));
    case 'rara':
      return contestar(200, '<h1>Bienvenido</h1>');
    case 'desviada':
      return contestar(307, '', { Location: valor + pedido.url });
    default:
      return false;
  }
}
