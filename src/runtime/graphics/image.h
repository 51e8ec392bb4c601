// Images: how they stand in memory, and how their pixels get elsewhere.
#ifndef ZQ_GFX_IMAGE_H
#define ZQ_GFX_IMAGE_H

#include "graphics/gfx.h"

// ---------------------------------------------------------------------------- headers

enum { ZQ_HEADER_KIND = 1 };

// The rows follow, top to bottom.
typedef struct {
    int32_t kind;
    int32_t bytes;                      // per pixel
    int32_t width, height;
    int32_t pitch;
    int32_t unused[3];
} ZQHEADER;

// The qb dialect's. In the other header the second half of the first word is 0.
typedef struct {
    uint16_t bits;                      // per row, of one plane
    uint16_t height;
} ZQSMALLHEADER;

typedef struct {
    int32_t  width, height;
    int32_t  depth;                     // bits per pixel in memory
    int32_t  pitch;
    uint8_t *rows;
} ZQIMAGE;

// False when there is no image at that address.
int zq_hImageRead(const void *image, ZQIMAGE *found);

// Pixels of 1 and 2 bits stand side by side, the first one in a byte's high bits. Those of 4 bits are as the old
// displays had them: each bit has a plane of its own, and a row has its part of the four planes one behind the other.
enum { ZQ_PLANES = 4 };
static inline int32_t zq_hPlanes(int32_t depth)
{
    return depth == ZQ_PLANES ? ZQ_PLANES : 1;
}

// Bytes of a row
static inline uint64_t zq_hPackedPitch(int32_t width, int32_t depth)
{
    uint64_t planes = (uint64_t)zq_hPlanes( depth );
    return planes * (((uint64_t)width * (uint64_t)depth / planes + 7) / 8);
}

void zq_hUnpackRow(const uint8_t *from, int32_t depth, uint8_t *to, int32_t width);
void zq_hPackRow(const uint8_t *from, uint8_t *to, int32_t depth, int32_t width);

// ---------------------------------------------------------------------------- putting

// How PUT's modes are passed: one of the zq_hPut... routines. With CUSTOM, blender and param are the
// program's; with ALPHA and ADD, param is the alpha value, not an address.
typedef void ZQCDECL ZQPUTTER(const uint8_t *from, uint8_t *to, int32_t width, int32_t height,
                              int32_t frompitch, int32_t topitch, int32_t bytes, void *blender, void *param);

typedef struct {
    ZQPUTTER *putter;
    void     *blender;
    void     *param;
} ZQPUTMODE;
ZQPUTMODE zq_hPutMode(int32_t mode, void *putter, int32_t alpha, void *blender, void *param);

// Draws a part of one surface on another, as far as both have room.
void zq_hGfxTransfer(const ZQSURFACE *from, ZQBOX part, const ZQSURFACE *to, ZQPIXEL at, const ZQPUTMODE *mode);

// ---------------------------------------------------------------------------- other depths

// One pixel of a row with 16, 24 or 32 bits for each, as &hAARRGGBB. Reading also knows 8.
uint32_t zq_hRowRead(const uint8_t *row, int32_t depth, int32_t x, const uint32_t *palette);
void     zq_hRowWrite(uint8_t *row, int32_t depth, int32_t x, uint32_t color);

#endif
