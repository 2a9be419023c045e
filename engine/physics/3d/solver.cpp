#include "engine/physics/3d/bullet.h"

namespace engine {

// ---- joints with drives ----------------------------------------------------------------------------------------------------------

static bool Acts(const JointDrive& d) { return (d.spring > 0 || d.damper > 0) && d.maximumForce > 0; }

bool SixWayJoint::Driven() const { return Acts(drives[0]) || Acts(drives[1]) || Acts(drives[2]); }

void SixWayJoint::getInfo1(btConstraintInfo1* info) {
    btGeneric6DofSpring2Constraint::getInfo1(info);
    limitRows_ = info->m_numConstraintRows;
    for (auto& d : drives) info->m_numConstraintRows += Acts(d);
}

// Each drive asks for the impulse p = step (spring off - damper spin), with off and spin as the step will leave them: none is too stiff.
void SixWayJoint::getInfo2(btConstraintInfo2* info) {
    btGeneric6DofSpring2Constraint::getInfo2(info);
    if (!Driven()) return;
    btQuaternion way = m_calculatedTransformA.getRotation() * target * m_calculatedTransformB.getRotation().inverse();
    if (way.w() < 0) way = -way;
    btVector3 off(way.x(), way.y(), way.z());
    if (float sine = off.length(); sine > 0) off *= 2 * std::atan2(sine, way.w()) / sine;
    float step = 1 / info->fps;
    int row = limitRows_ * info->rowskip;
    for (int i = 0; i < 3; ++i) {
        auto& d = drives[i];
        if (!Acts(d)) continue;
        auto bounded = [](float v) { return v > 0 ? Clamp(v, 1e-6f, LargestUsable) : 0; };
        float spring = bounded(d.spring), brake = bounded(d.damper) + spring * step;
        btVector3 axis = m_calculatedTransformA.getBasis().getColumn(i);
        for (int k = 0; k < 3; ++k) {
            info->m_J1angularAxis[row + k] = -axis[k];
            info->m_J2angularAxis[row + k] = axis[k];
        }
        info->m_constraintError[row] = spring * off.dot(axis) / brake;
        info->cfm[row] = 1 / (brake * step);
        info->m_lowerLimit[row] = -d.maximumForce * step;
        info->m_upperLimit[row] = d.maximumForce * step;
        row += info->rowskip;
    }
}

// ---- the solver --------------------------------------------------------------------------------------------------------------------

// A limb's load reaches the shoulder only slowly, as its parts turn far more easily than the whole does. All that touches it takes
// part, so that a heap would become dear.
static int DrivenIterations(int bodies) { return 150 * 30 / std::max(bodies, 30); }

// A damper alone holds nothing up: a limp figure costs no more than other bodies.
static bool BearsLoad(const btTypedConstraint* joint) {
    return std::ranges::any_of(static_cast<const SixWayJoint*>(joint)->drives, [](auto& d) { return Acts(d) && d.spring > 0; });
}

btScalar ContactSolver::solveGroup(btCollisionObject** bodies, int bodyCount, btPersistentManifold** manifolds, int manifoldCount,
                                   btTypedConstraint** joints, int jointCount, const btContactSolverInfo& usual, btIDebugDraw* drawer,
                                   btDispatcher* dispatcher) {
    btContactSolverInfo info = usual;
    if (std::any_of(joints, joints + jointCount, BearsLoad))
        info.m_numIterations = std::max(info.m_numIterations, DrivenIterations(bodyCount));
    return btSequentialImpulseConstraintSolver::solveGroup(bodies, bodyCount, manifolds, manifoldCount, joints, jointCount, info, drawer,
                                                           dispatcher);
}

// `ease`: the speed that an impulse of 1 gives along the row.
static void SetEase(btSolverConstraint& row, float ease) {
    float factor = 1 / (ease * row.m_jacDiagABInv);
    row.m_jacDiagABInv *= factor;
    row.m_rhs *= factor;
    row.m_rhsPenetration *= factor;
}

// The library leaves a row's softness out of its ease, and so overshoots on soft springs.
void ContactSolver::convertJoints(btTypedConstraint** joints, int count, const btContactSolverInfo& info) {
    btSequentialImpulseConstraintSolver::convertJoints(joints, count, info);
    for (int i = 0; i < m_tmpSolverNonContactConstraintPool.size(); ++i) {
        auto& row = m_tmpSolverNonContactConstraintPool[i];
        if (row.m_cfm == 0) continue;
        if (row.m_jacDiagABInv > 0) SetEase(row, 1 / row.m_jacDiagABInv + row.m_cfm);
        row.m_cfm *= row.m_jacDiagABInv;
    }
}

// What the scene has pushed into something is out again after one step, and so is all that it leans on; they gain no speed by it.
// Other overlaps are mended gently, which keeps heaps quiet.
void ContactSolver::convertContacts(btPersistentManifold** manifolds, int count, const btContactSolverInfo& gentle) {
    // The outcome depends on their order, and the library's on where memory lies.
    std::vector<btPersistentManifold*> all;
    std::copy_if(manifolds, manifolds + count, std::back_inserter(all), [](auto* m) { return m->getNumContacts() > 0; });
    std::ranges::sort(all, {}, [&roster = PhysicsWorld::the().roster](auto* m) {
        auto& p = m->getContactPoint(0);
        return Contact(roster, p.m_index0, p.m_index1).key();
    });
    auto island = [](auto* m) { return std::max(m->getBody0()->getIslandTag(), m->getBody1()->getIslandTag()); };
    std::set<int> shoved;
    for (auto* m : all)
        if (Shifted(*m->getBody0()) || Shifted(*m->getBody1())) shoved.insert(island(m));
    btContactSolverInfo firm = gentle;
    firm.m_erp2 = 1;
    firm.m_splitImpulsePenetrationThreshold = 0;
    for (auto* m : all) {
        int first = m_tmpSolverContactConstraintPool.size();
        convertContact(m, shoved.contains(island(m)) ? firm : gentle);
        for (int i = first; i < m_tmpSolverContactConstraintPool.size(); ++i) CountFrozenAxes(m_tmpSolverContactConstraintPool[i]);
    }
}

// The library reckons with a body giving way along its frozen axes too: a heavy one would sink into a light one.
void ContactSolver::CountFrozenAxes(btSolverConstraint& row) {
    auto &a = m_tmpSolverBodyPool[row.m_solverBodyIdA], &b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
    const btVector3 free(1, 1, 1), &n = row.m_contactNormal1;
    if (!a.m_originalBody || !b.m_originalBody || (a.m_linearFactor == free && b.m_linearFactor == free)) return;
    float heavier = std::min(a.m_originalBody->getInvMass(), b.m_originalBody->getInvMass());
    float ease = n.dot(n * (a.m_invMass + b.m_invMass)) + row.m_relpos1CrossNormal.dot(row.m_angularComponentA) +
                 row.m_relpos2CrossNormal.dot(row.m_angularComponentB);
    if (heavier > 0) SetEase(row, std::max(ease, heavier));  // where neither can give way, no push would be enough
}

}
