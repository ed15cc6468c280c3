#pragma once
// The same drawing by another hand: Mesa's OpenGL, without a display and on one thread.

#include <GL/osmesa.h>

#include <cstdlib>

#include "model3d/drawing.h"
#include "model3d/texture.h"

class Mesa {
public:
    /// Sizes in samples; `lineWidth` samples make a logical pixel.
    Mesa(int width, int height, float lineWidth)
        : width_(width), height_(height), pixels_(size_t(width * height)) {
        setenv("LP_NUM_THREADS", "0", 1);
        context_ = OSMesaCreateContextExt(OSMESA_BGRA, 24, 0, 0, nullptr);
        OSMesaMakeCurrent(context_, pixels_.data(), GL_UNSIGNED_BYTE, width, height);
        OSMesaPixelStore(OSMESA_Y_UP, 0);
        glLineWidth(lineWidth);
        for (const GLenum feature : {GL_DEPTH_TEST, GL_NORMALIZE, GL_LIGHT0, GL_LIGHT1})
            glEnable(feature);
        glFrontFace(GL_CW);
        glEnableClientState(GL_VERTEX_ARRAY);
        glEnableClientState(GL_NORMAL_ARRAY);
        glEnableClientState(GL_TEXTURE_COORD_ARRAY);
    }
    ~Mesa() { OSMesaDestroyContext(context_); }

    /// 0xAARRGGBB, from the top left.
    const std::vector<uint32_t>& draw(const model3d::Drawing& drawing) {
        using namespace model3d;
        const Colour ground = colourOf(drawing.background);
        glClearColor(float(ground.x), float(ground.y), float(ground.z), 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glMatrixMode(GL_PROJECTION);
        glLoadIdentity();
        const double top = 0.01 * std::tan(0.785 / 2), right = top * width_ / height_;
        glFrustum(-right, right, -top, top, 0.01, 200);
        glScaled(1, 1, -1); // OpenGL looks along -z
        glMatrixMode(GL_MODELVIEW);
        glLoadIdentity();
        glTranslated(drawing.view.x, drawing.view.y, drawing.view.z);
        glLightModelfv(GL_LIGHT_MODEL_AMBIENT, four(colourOf(drawing.lights.ambient)).data());
        glLightfv(GL_LIGHT0, GL_DIFFUSE, four(colourOf(drawing.lights.sun)).data());
        glLightfv(GL_LIGHT0, GL_POSITION, four({0, 4, 0}, 0).data());
        glLightfv(GL_LIGHT1, GL_DIFFUSE, four(colourOf(drawing.lights.lamp)).data());
        glLightfv(GL_LIGHT1, GL_POSITION, four({0, 10, 0}).data());
        glLightf(GL_LIGHT1, GL_CONSTANT_ATTENUATION, 0.5f);
        for (const Batch& batch : drawing.batches)
            draw(batch);
        glFinish();
        return pixels_;
    }

private:
    static std::array<float, 4> four(model3d::Vector v, float last = 1) {
        return {float(v.x), float(v.y), float(v.z), last};
    }

    void draw(const model3d::Batch& batch) {
        const model3d::Mesh& mesh = *batch.mesh;
        std::array<std::array<float, 4>, 4> matrix;
        for (size_t row = 0; row < 4; ++row)
            matrix[row] = four(batch.world.rows[row], row == 3);
        glPushMatrix();
        glMultMatrixf(matrix[0].data());
        for (const GLenum feature : {GL_LIGHTING, GL_CULL_FACE})
            (batch.kind == model3d::Batch::Kind::Lit ? glEnable : glDisable)(feature);
        glVertexPointer(3, GL_DOUBLE, sizeof(model3d::Vertex), &mesh.vertices[0].place);
        glNormalPointer(GL_DOUBLE, sizeof(model3d::Vertex), &mesh.vertices[0].normal);
        glTexCoordPointer(2, GL_DOUBLE, sizeof(model3d::Vertex), &mesh.vertices[0].u);
        for (const auto& [material, corners] : mesh.surfaces) {
            glColor4fv(four(material.diffuse).data());
            glMaterialfv(GL_FRONT, GL_AMBIENT_AND_DIFFUSE, four(material.diffuse).data());
            glMaterialfv(GL_FRONT, GL_EMISSION, four(material.emissive).data());
            use(material.texture.get());
            glDrawElements(mesh.isLines ? GL_LINES : GL_TRIANGLES, GLsizei(corners.size()),
                           GL_UNSIGNED_INT, corners.data());
        }
        glPopMatrix();
    }

    static void use(const model3d::Texture* texture) {
        (texture ? glEnable : glDisable)(GL_TEXTURE_2D);
        if (!texture)
            return;
        const auto& [width, height, pixels] = texture->levels()[0];
        glTexParameteri(GL_TEXTURE_2D, GL_GENERATE_MIPMAP, GL_TRUE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, width, height, 0, GL_BGRA, GL_UNSIGNED_BYTE,
                     pixels.data());
    }

    int width_, height_;
    std::vector<uint32_t> pixels_;
    OSMesaContext context_;
};
