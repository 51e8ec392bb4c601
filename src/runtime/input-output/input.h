#ifndef ZQ_INPUT_H
#define ZQ_INPUT_H

// Frees what the ending thread's INPUT holds.
void zq_hInputThreadEnd(void);

#endif
