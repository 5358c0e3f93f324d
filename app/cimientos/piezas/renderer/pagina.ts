// Lo que la página sabe de sí desde que carga: su dirección y su sistema.

export const params = new URLSearchParams(location.search);

export const app = document.querySelector<HTMLElement>('#app')!;

document.body.classList.add(params.get('so') === 'win' ? 'win' : 'mac');

/** Windows, donde los programas de Varemo corren dentro de Linux y hay que esperar a que arranque. */
export const dentroDeLinux = (): boolean => document.body.classList.contains('dentro-de-linux');
document.body.classList.toggle('dentro-de-linux', params.get('linux') === '1');

export const esMac = (): boolean => document.body.classList.contains('mac');
