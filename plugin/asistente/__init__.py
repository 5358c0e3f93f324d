"""Lo que Claude Code conoce: sus herramientas y su guía."""
