"""Lo que tiene fecha en una auditoría."""
